import type { Database } from './database.ts'

/** What closed eyes of everybody in the picture add to its score. */
export const MIDBLINK_PENALTY = -1

/** Small things that the engine remembers for all projects. */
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

/** Whether the models for faces ran when they were last tried. */
export const findsFaces = (settings: Settings): boolean => settings.get('findsFaces', true)
