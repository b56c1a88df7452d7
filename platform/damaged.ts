import { existsSync, renameSync, rmSync, writeFileSync } from 'node:fs'

/** A file beside a database that says so: the damage was found after it had been opened. */
const MARK = '-damaged'

/**
 * Opens a database, and a new one in the place of one that is damaged. That one is kept for those who can read it, and
 * `rescue` takes over what it can; the application starts at least.
 */
export function openOrBeginAnew<Connection>(
  file: string,
  open: (file: string) => Connection,
  rescue?: (damaged: string, connection: Connection) => void,
): Connection {
  try {
    if (existsSync(file + MARK)) throw new Error('It was found malformed')
    return open(file)
  } catch (error) {
    if (!isDamaged(error)) throw error
    const damaged = `${file}.damaged-${Date.now()}`
    for (const part of ['', '-wal', '-shm', '-contents', MARK])
      if (existsSync(file + part)) renameSync(file + part, damaged + part)
    console.error(`The database is damaged, it lies now at ${damaged}:`, error)
    const connection = open(file)
    rescue?.(damaged, connection)
    return connection
  }
}

/** The photographer clears it: the next start begins anew, and `keep` takes over what is to stay. */
export function clearIfMarked<Connection extends { close(): void }>(
  file: string,
  open: (file: string) => Connection,
  keep: (former: string, connection: Connection) => void,
): void {
  if (!existsSync(file + CLEARED)) return
  const former = `${file}.cleared`
  const parts = ['', '-wal', '-shm', '-contents', MARK]
  if (existsSync(former))
    for (const part of parts) rmSync(file + part, { force: true }) // it ended in the middle
  else for (const part of parts.toReversed()) if (existsSync(file + part)) renameSync(file + part, former + part)
  const connection = open(file)
  try {
    keep(former, connection)
  } catch (error) {
    console.error('Nothing could be taken over from the database that was cleared:', error)
  }
  connection.close()
  for (const part of parts) rmSync(former + part, { force: true })
  rmSync(file + CLEARED)
}
const CLEARED = '-cleared'
export const markCleared = (file: string): void => writeFileSync(file + CLEARED, '')

/** Errors that come from other threads have only their text. */
export function isDamaged(error: unknown): boolean {
  return /malformed|not a database/.test(String(error))
}

/** The next start begins anew with it. */
export function markDamaged(file: string): void {
  writeFileSync(file + MARK, '')
}
