import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type CloudAddresses, cloudAddresses } from '../../platform/cloud/contract.ts'
import { startCloud } from '../../platform/cloud/start.ts'
import { supportPacksIn } from '../../platform/cloud/supportPacks.ts'
import { cloudHost, isDevBuild, updateKey, version } from './environment.ts'
import { getAppDataPath } from './paths.ts'
import { log } from './support/log.ts'

/** The page waits for the address: a cloud that hangs must not keep the window empty. */
const LONGEST_START_MS = 30_000

let connected: Promise<CloudAddresses> | undefined

/** Of the cloud that the program brings. */
let ownUpdateKey = ''
/** What updates are checked with: the key that the build names, else that of our own cloud. None is taken without. */
export async function findUpdateKey(): Promise<string> {
  await connectCloud()
  return updateKey || ownUpdateKey
}

const dataFolder = () => path.join(getAppDataPath(), 'cloud')

/** Where support packs go that nobody else gets. */
export const findSupportPacks = () => (cloudHost ? undefined : supportPacksIn(dataFolder()))

/** The cloud of this run: the one that the build names, else one of our own on this machine. */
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
    return cloudAddresses('http://127.0.0.1:0') // as without a network: who is signed in works on
  }
}

/** Only developers may send the page elsewhere: it hands over passwords. */
function withOverrides(addresses: CloudAddresses): CloudAddresses {
  if (!isDevBuild) return addresses
  const { coreGatewayApiUrl, coreGatewayWebSocketUrl } = addresses
  return {
    ...addresses,
    coreGatewayApiUrl: process.env.CORE_GATEWAY_API_URL || coreGatewayApiUrl,
    coreGatewayWebSocketUrl: process.env.CORE_GATEWAY_WEB_SOCKET_URL || coreGatewayWebSocketUrl,
  }
}
