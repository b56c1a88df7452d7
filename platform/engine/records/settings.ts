import type { Database } from './database.ts'

/** Added to the score of a photograph in which everybody has closed eyes. */
export const MIDBLINK_PENALTY = -1

/** Small values that the engine remembers for all projects. */
export class Settings {
  #database: Database

  constructor(database: Database) {
    this.#database = database
  }
  get<Value>(name: string, otherwise: Value): Value {
    const row = this.#database.get<{ value: string }>('select value from settings where name = ?', name)
    return row ? JSON.parse(row.value) : otherwise
  }
  set(name: string, value: unknown): void {
    this.#database.run('insert or replace into settings (name, value) values (?, ?)', name, JSON.stringify(value))
  }
}

export const closedEyesPenaltyOf = (settings: Settings): number => -settings.get('midblinkPenalty', MIDBLINK_PENALTY)

/** Whether the face models worked when the engine last tried them. */
export const findsFaces = (settings: Settings): boolean => settings.get('findsFaces', true)
