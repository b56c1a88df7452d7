import { randomBytes, randomUUID } from 'node:crypto'
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, type SQLInputValue } from 'node:sqlite'
import { openOrBeginAnew } from '../damaged.ts'
import type { UsageEvent } from './contract.ts'

export interface User {
  id: string
  accountId: string
  email: string
  name: string
  /** The password's hash, which never leaves this process. See passwords.ts. */
  password: string
  createdAt: string
  /** JSON text. */
  preferences: string | null
}
export type CloudData = ReturnType<typeof openCloudData>

const DAY_MS = 24 * 3600_000
const EVENTS_KEPT_FOR_MS = 90 * DAY_MS
/** In characters, for all events together. */
const EVENTS_KEPT = 128 * 1024 * 1024
const EXPIRED_KEPT_FOR_MS = 10 * 365 * DAY_MS

/** Opens the cloud's data: a database and the key that signs its tokens. Only their user can read them. */
export function openCloudData(folder: string) {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  chmodSync(folder, 0o700)
  const db = openOrBeginAnew(join(folder, 'cloud.db'), open)
  const one = <Row>(sql: string, ...values: SQLInputValue[]) => db.prepare(sql).get(...values) as Row | undefined
  const run = (sql: string, ...values: SQLInputValue[]) => db.prepare(sql).run(...values).changes
  /** Writes everything to disk, because a power cut may cost the latest events, but never an account. */
  const settle = () => db.exec('PRAGMA wal_checkpoint(FULL)')

  run('DELETE FROM events WHERE received_at < ?', Date.now() - EVENTS_KEPT_FOR_MS)
  // Tokens are deleted only long after they expire, so that a wrong clock cannot sign anybody out for good.
  for (const table of ['refresh_tokens', 'spent_links'])
    run(`DELETE FROM ${table} WHERE expires_at < ?`, Date.now() - EXPIRED_KEPT_FOR_MS)

  const sizeOfEvents = () => one<{ size: number }>('SELECT total(length(event)) AS size FROM events')!.size
  let eventsSize = sizeOfEvents()

  return {
    key: readKey(join(folder, 'key')),

    hasUsers: () => !!one('SELECT 1 FROM users'),
    findUser: (id: string) => one<User>('SELECT * FROM users WHERE id = ?', id),
    findUserByEmail: (email: string) => one<User>('SELECT * FROM users WHERE email = ?', email),
    /** Returns undefined when the address already has an account. */
    addUser(given: Pick<User, 'email' | 'name' | 'password'>): User | undefined {
      const added = run(
        `INSERT INTO users (id, accountId, email, name, password, createdAt) VALUES (?, ?, ?, ?, ?, ?)
          ON CONFLICT (email) DO NOTHING`,
        ...[randomUUID(), randomUUID(), given.email, given.name, given.password, new Date().toISOString()],
      )
      settle()
      return added ? this.findUserByEmail(given.email) : undefined
    },
    savePreferences(user: string, preferences: string | null) {
      run('UPDATE users SET preferences = ? WHERE id = ?', preferences, user)
      settle()
    },

    addRefreshToken: (hash: string, user: string, expiresAt: number) =>
      run('INSERT INTO refresh_tokens VALUES (?, ?, ?)', hash, user, expiresAt),
    findRefreshToken: (hash: string) =>
      one<{ user: string }>('SELECT user FROM refresh_tokens WHERE hash = ? AND expires_at > ?', hash, Date.now()),

    isLinkSpent: (hash: string) => !!one('SELECT 1 FROM spent_links WHERE hash = ?', hash),
    spendLink: (hash: string, expiresAt: number) => run('INSERT INTO spent_links VALUES (?, ?)', hash, expiresAt),

    saveDevice: (user: string, install: string, machine: string | null) =>
      run('INSERT OR REPLACE INTO devices VALUES (?, ?, ?, ?)', user, install, machine, Date.now()),

    addEvent(event: UsageEvent) {
      const text = JSON.stringify(event)
      run('INSERT OR IGNORE INTO events (id, received_at, event) VALUES (?, ?, ?)', event.id, Date.now(), text)
      eventsSize += text.length
      if (eventsSize < EVENTS_KEPT) return
      // deletes the older half
      run('DELETE FROM events WHERE place <= (SELECT (min(place) + max(place)) / 2 FROM events)')
      eventsSize = sizeOfEvents()
    },

    getSetting: (name: string) => one<{ value: string }>('SELECT value FROM settings WHERE name = ?', name)?.value,
    setSetting: (name: string, value: string) => run('INSERT OR REPLACE INTO settings VALUES (?, ?)', name, value),

    close: () => db.close(),
  }
}

/** Returns the port on which the cloud last listened, or 0 if it is unknown. */
export function readFormerPort(folder: string): number {
  try {
    using db = new DatabaseSync(join(folder, 'cloud.db'), { readOnly: true })
    const found = db.prepare("SELECT value FROM settings WHERE name = 'port'").get() as { value: string } | undefined
    return Number(found?.value ?? 0)
  } catch {
    return 0
  }
}

/** The cloud of the previous run may still be closing the database. */
const PATIENCE_MS = 10_000

function open(file: string): DatabaseSync {
  const db = new DatabaseSync(file, { timeout: PATIENCE_MS })
  try {
    db.exec(`PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; ${TABLES}`)
    return db
  } catch (error) {
    db.close() // otherwise, Windows could not move the damaged file
    throw error
  }
}

const TABLES = `
  CREATE TABLE IF NOT EXISTS users (
    id TEXT PRIMARY KEY, accountId TEXT NOT NULL, email TEXT NOT NULL UNIQUE, name TEXT NOT NULL,
    password TEXT NOT NULL, createdAt TEXT NOT NULL, preferences TEXT
  );
  CREATE TABLE IF NOT EXISTS refresh_tokens (hash TEXT PRIMARY KEY, user TEXT NOT NULL, expires_at INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS spent_links (hash TEXT PRIMARY KEY, expires_at INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS devices (
    user TEXT NOT NULL, install TEXT NOT NULL, machine TEXT, seen_at INTEGER NOT NULL, PRIMARY KEY (user, install)
  );
  CREATE TABLE IF NOT EXISTS events (
    place INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL UNIQUE, received_at INTEGER NOT NULL, event TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS settings (name TEXT PRIMARY KEY, value TEXT NOT NULL);`

function readKey(path: string): Buffer {
  if (!existsSync(path)) writeFileSync(path, randomBytes(32), { mode: 0o600, flag: 'wx' })
  const key = readFileSync(path)
  if (key.length === 32) return key
  // a crash has cut the key short, so everybody has to sign in again
  writeFileSync(path, randomBytes(32), { mode: 0o600 })
  return readFileSync(path)
}
