import { existsSync, renameSync, rmSync, writeFileSync } from 'node:fs'

/** The suffix of a file that marks a database as damaged, when the damage was found after opening it. */
const MARK = '-damaged'

/**
 * Opens a database. A damaged one is replaced with a new one, so that the application can start. It is kept for people
 * who can repair it, and `rescue` copies what it can into the new one.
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

/** Replaces a database that the photographer has marked for clearing with a new one. `keep` copies what should stay. */
export function clearIfMarked<Connection extends { close(): void }>(
  file: string,
  open: (file: string) => Connection,
  keep: (former: string, connection: Connection) => void,
): void {
  if (!existsSync(file + CLEARED)) return
  const former = `${file}.cleared`
  const parts = ['', '-wal', '-shm', '-contents', MARK]
  if (existsSync(former))
    for (const part of parts) rmSync(file + part, { force: true }) // the last attempt was interrupted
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

/** Checks only the text, because errors from other threads have nothing else. */
export function isDamaged(error: unknown): boolean {
  return /malformed|not a database/.test(String(error))
}

/** Marks the database as damaged, so that the next start replaces it. */
export function markDamaged(file: string): void {
  writeFileSync(file + MARK, '')
}
