/*
 * Measures memory and processor load together with the engine's share and logs them as one line
 * per value. Failures are logged too and not thrown, so the timer can ignore the returned promise.
 */
import { isDevMode } from '../environment.ts'
import { getSystemLoad } from '../machine.ts'
import { store } from '../store.ts'
import { log } from './log.ts'

const PERIOD = 600_000
/**
 * Turns bytes into the logged unit: 17,179,869,184 bytes are logged as 16 GB.
 */
const GIB = 1_073_741_824

/** Logs the machine's load every ten minutes, which helps to judge reports of slowness. */
export function initPeriodicallyWritingSystemLoadInfoToLogs(): void {
  // The first lines appear after one full period. `unref` keeps the timer from holding the process
  // open.
  if (!isDevMode) setInterval(writeSystemLoad, PERIOD).unref()
}

export async function writeSystemLoad(): Promise<void> {
  try {
    const id = store.getQuorrinManager()?.process?.pid
    if (id === undefined) throw new Error('The engine is not running')
    const { memory, load, engine, application } = await getSystemLoad(id)
    log.info(`Total Memory: ${memory.total / GIB} GB`)
    log.info(`Total Available Memory: ${memory.available / GIB} GB`)
    log.info(`Total Active Memory: ${memory.active / GIB} GB`)
    log.info(`Quorrin Memory Used: ${engine / GIB} GB`)
    log.info(`Tessary Memory Used: ${application / GIB} GB`)
    log.info(`Percentage of total memory used: ${(memory.active / memory.total) * 100}%`)
    log.info(`Current CPU load: ${load.currentLoad} %`)
    log.info(`Current CPU load system: ${load.currentLoadSystem} %`)
    log.info(`Current CPU load user: ${load.currentLoadUser} %`)
  } catch (error) {
    log.error('The load of the system cannot be read', error)
  }
}
