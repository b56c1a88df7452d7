import { DatabaseSync } from 'node:sqlite'

/**
 * If an engine was killed, its file worker may not have noticed yet and go on for a moment. The new one waits for it,
 * because two of them would undo each other's work.
 */
const LONGEST_WAIT_MS = 10_000
let lock: DatabaseSync | undefined

export async function waitForLock(file = process.env.WORKER_LOCK): Promise<void> {
  if (!file) return
  lock = new DatabaseSync(file, { timeout: LONGEST_WAIT_MS })
  try {
    lock.exec('begin exclusive') // the operating system releases the lock when this process ends
  } catch (error) {
    console.error('Another process still works on the drives:', error) // it may wait for a drive that hangs, perhaps for ever
  }
}
