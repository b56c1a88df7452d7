import { type ChildProcess, spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { BoundSocket, tryPort } from '../ports.ts'
import { readFormerPort } from './data.ts'

interface Options {
  /** Accounts, flags, events and support packs lie here. */
  dataFolder: string
  /** Of the running application: its update feed offers nothing newer. */
  version: string
  /** Takes what the cloud complains of. It never holds a password, a token or an upload address. */
  log?: (line: string) => void
}

interface Started {
  address: string
  updateKey: string
}

const RESTART_AFTER_MS = 1000
const PORT_FREES_AFTER_MS = 300

/**
 * Starts the cloud as a child process, which ends with this one, and answers once it listens; see `cloudAddresses` for
 * what lies where. Should it crash, it comes back at the same address. This process holds its port meanwhile, where the
 * system can do that: who is asked there hears who is signed in.
 */
export async function startCloud({ dataFolder, version, log = console.error }: Options) {
  let ended = false
  let child: ChildProcess
  let place = await findPort(readFormerPort(dataFolder))
  const { address, updateKey } = await run().catch(async () => {
    place.held?.close() // another program may have begun to listen there at the same moment
    place = await findPort(0)
    return await run()
  })
  return {
    address,
    /** Heard from the process itself: no other can name another one. */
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

/** That of the last run, when it is free: the browser is signed in there. */
async function findPort(former: number) {
  const hold = async (wanted: number) => {
    if (!BoundSocket) return { port: await tryPort(wanted) }
    const held = new BoundSocket({ host: '127.0.0.1', port: wanted })
    return { port: held.address().port, held }
  }
  try {
    return await hold(former)
  } catch {
    await sleep(PORT_FREES_AFTER_MS) // a restarted application's cloud may still end
  }
  try {
    return await hold(former)
  } catch {
    return await hold(0)
  }
}
