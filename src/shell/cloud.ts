import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type CloudAddresses, cloudAddresses } from '../../platform/cloud/contract.ts'
import { startCloud } from '../../platform/cloud/start.ts'
import { supportPacksIn } from '../../platform/cloud/supportPacks.ts'
import { cloudHost, isDevBuild, updateKey, version } from './environment.ts'
import { getAppDataPath } from './paths.ts'
import { log } from './support/log.ts'

/** The page waits for the address, and an unresponsive cloud must not leave the window empty. */
const LONGEST_START_MS = 30_000

let connected: Promise<CloudAddresses> | undefined

/** The key of the cloud that comes with the program. */
let ownUpdateKey = ''
/** Returns the key that verifies updates: the build's own or that of our own cloud. Without one, none are accepted. */
export async function findUpdateKey(): Promise<string> {
  await connectCloud()
  return updateKey || ownUpdateKey
}

const dataFolder = () => path.join(getAppDataPath(), 'cloud')

/** Returns the folder for support packs that are not sent to anybody else. */
export const findSupportPacks = () => (cloudHost ? undefined : supportPacksIn(dataFolder()))

/** Returns the cloud of this run: the one that the build names, or else our own on this machine. */
export const connectCloud = (): Promise<CloudAddresses> => (connected ??= findCloud())

async function findCloud(): Promise<CloudAddresses> {
  if (cloudHost) return withOverrides(cloudAddresses(`https://${cloudHost}`))
  try {
    const started = startCloud({ dataFolder: dataFolder(), version, log: line => log.warn(`Cloud: ${line}`) })
    const late = sleep(LONGEST_START_MS, undefined, { ref: false }).then(() =>
      Promise.reject(new Error('It does not answer')),
    )
    const { address, updateKey } = await Promise.race([started, late])
    ownUpdateKey = updateKey
    return withOverrides(cloudAddresses(address))
  } catch (error) {
    log.error('The cloud on this machine did not start: nobody can sign in', error)
    return cloudAddresses('http://127.0.0.1:0') // as without a network, signed-in users can continue
  }
}

/** Changes addresses only for developers, because the page sends passwords there. */
function withOverrides(addresses: CloudAddresses): CloudAddresses {
  if (!isDevBuild) return addresses
  const { coreGatewayApiUrl, coreGatewayWebSocketUrl } = addresses
  return {
    ...addresses,
    coreGatewayApiUrl: process.env.CORE_GATEWAY_API_URL || coreGatewayApiUrl,
    coreGatewayWebSocketUrl: process.env.CORE_GATEWAY_WEB_SOCKET_URL || coreGatewayWebSocketUrl,
  }
}
