import { type ChildProcess, spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { BoundSocket, tryPort } from '../ports.ts'
import { readFormerPort } from './data.ts'

interface Options {
  /** The folder for accounts, flags, events and support packs. */
  dataFolder: string
  /** The version of the running application. The update feed offers nothing newer. */
  version: string
  /** Receives the cloud's error messages. They never contain a password, a token or an upload address. */
  log?: (line: string) => void
}

interface Started {
  address: string
  updateKey: string
}

const RESTART_AFTER_MS = 1000
const PORT_FREES_AFTER_MS = 300

/**
 * Starts the cloud as a child process, which ends with this one, and resolves once it listens. See `cloudAddresses` for
 * its addresses. After a crash, it restarts at the same address. This process holds the port meanwhile, if the system
 * allows it, because any program listening there would learn who is signed in.
 */
export async function startCloud({ dataFolder, version, log = console.error }: Options) {
  let ended = false
  let child: ChildProcess
  let place = await findPort(readFormerPort(dataFolder))
  const { address, updateKey } = await run().catch(async () => {
    place.held?.close() // another program may have taken the port at the same moment
    place = await findPort(0)
    return await run()
  })
  return {
    address,
    /** Received from the process itself, so that no other program can replace it. */
    updateKey,
    processId: () => child.pid,
    async end(): Promise<void> {
      ended = true
      place.held?.close()
      if (child.exitCode !== null || child.signalCode !== null) return
      const exit = new Promise(resolve => child.once('exit', resolve))
      child.stdin!.end()
      await exit
    },
  }

  function run(): Promise<Started> {
    const { promise, resolve, reject } = Promise.withResolvers<Started>()
    const main = fileURLToPath(new URL('main.ts', import.meta.url))
    const { held, port } = place
    child = spawn(process.execPath, [main, dataFolder, version, held ? 'held' : `${port}`], {
      stdio: ['pipe', 'pipe', 'pipe', ...(held ? [held.fd()] : [])],
      windowsHide: true,
    })
    child.once('error', reject)
    createInterface({ input: child.stderr! }).on('line', log)
    createInterface({ input: child.stdout! }).once('line', line => {
      resolve(JSON.parse(line))
      child.once('exit', () => restart())
    })
    child.once('exit', code => reject(new Error(`The local cloud did not start (exit code ${code})`)))
    return promise
  }

  async function restart(): Promise<void> {
    while (!ended) {
      log('The local cloud ended and starts again')
      await sleep(RESTART_AFTER_MS, undefined, { ref: false })
      if (ended) return
      try {
        await run()
        return
      } catch (error) {
        log(String(error))
      }
    }
  }
}

/** Returns the port of the last run if it is free, because the browser is signed in there. */
async function findPort(former: number) {
  const hold = async (wanted: number) => {
    if (!BoundSocket) return { port: await tryPort(wanted) }
    const held = new BoundSocket({ host: '127.0.0.1', port: wanted })
    return { port: held.address().port, held }
  }
  try {
    return await hold(former)
  } catch {
    await sleep(PORT_FREES_AFTER_MS) // the cloud of a restarted application may still be ending
  }
  try {
    return await hold(former)
  } catch {
    return await hold(0)
  }
}
