import { existsSync, renameSync } from 'node:fs'

/**
 * Opens a database, and a new one in the place of one that nobody can read. That one is kept for those who can; the
 * application starts at least.
 */
export function openOrBeginAnew<Connection>(file: string, open: (file: string) => Connection): Connection {
  try {
    return open(file)
  } catch (error) {
    if (!/malformed|not a database/.test(String(error))) throw error
    const damaged = `${file}.damaged-${Date.now()}`
    for (const part of ['', '-wal', '-shm']) if (existsSync(file + part)) renameSync(file + part, damaged + part)
    console.error(`The database is damaged, it lies now at ${damaged}:`, error)
    return open(file)
  }
}
