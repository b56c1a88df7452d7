import { log, reportError } from './log.ts'

/** One small value of this machine that outlives a restart. It is read from storage once. */
export interface PersistedValue<Value> {
  get(): Value
  /** A function receives the stored value, which another window may have changed. */
  set(value: Value | ((stored: Value) => Value)): void
  clear(): void
  /** Stores the default too, for numbers that people tune by hand. */
  prime(): PersistedValue<Value>
}

export function persistedValue<Value>(
  key: string,
  parse: (text: string | null) => Value,
  { clearOnFailure = false } = {},
): PersistedValue<Value> {
  let cache: Value | null = null
  const read = () => parse(localStorage.getItem(key))

  const persisted: PersistedValue<Value> = {
    get: () => (cache ??= read()),
    set(value) {
      const next = typeof value === 'function' ? (value as (stored: Value) => Value)(read()) : value
      if (next === cache) return
      cache = next
      try {
        if (next === null) localStorage.removeItem(key)
        else localStorage.setItem(key, textOf(next))
      } catch (error) {
        log.warn(`Error setting persistence value. Key: ${key}. ${error}`)
        reportError(error, { key })
        if (!clearOnFailure) return
        log.warn(`Clearing persistence value due to error. Key: ${key}.`)
        persisted.clear()
      }
    },
    clear() {
      cache = null
      localStorage.removeItem(key)
    },
    prime() {
      persisted.set(stored => stored)
      return persisted
    },
  }
  return persisted
}

export const persistedFlag = (key: string) => persistedValue(key, text => text === 'true')
/** A flag that is null until it is decided. */
export const persistedNullableFlag = (key: string) =>
  persistedValue<boolean | null>(key, text => (text === null ? null : text === 'true'))
export const persistedText = (key: string) => persistedValue<string | null>(key, text => text)
export const persistedNumber = (key: string, standard: number) =>
  persistedValue(key, text => (text?.trim() && Number.isFinite(Number(text)) ? Number(text) : standard))
export const persistedJson = <Value>(key: string, standard: Value) =>
  persistedValue<Value>(key, text => parseJson(text) ?? standard)
export const persistedList = <Entry>(key: string) =>
  persistedValue<Entry[]>(key, text => {
    const list = parseJson(text)
    return Array.isArray(list) ? list : []
  })

const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

/** Returns null for damaged text, too. */
function parseJson(text: string | null) {
  try {
    return text === null ? null : JSON.parse(text)
  } catch {
    return null
  }
}
