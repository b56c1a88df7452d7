import { DatabaseSync } from 'node:sqlite'

/** An engine that was killed may leave one that has not noticed yet: two would undo each other's work. */
const LONGEST_WAIT_MS = 10_000
let lock: DatabaseSync | undefined

export async function waitForOthers(file = process.env.HAND_LOCK): Promise<void> {
  if (!file) return
  lock = new DatabaseSync(file, { timeout: LONGEST_WAIT_MS })
  try {
    lock.exec('begin exclusive') // the system ends it with this process
  } catch (error) {
    console.error('Another process still works on the drives:', error) // on one that hangs, perhaps for ever
  }
}
