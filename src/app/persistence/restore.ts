import { isRecord, migrate, type StoredState } from './migrations.ts'
import { adoptFormerBranches, persistConfig } from './persistConfig.ts'

interface Restored {
  /** Complete slices, ready for the store. */
  state: StoredState
  /** Why the stored text must be backed up before it is overwritten. Undefined if nothing would be lost. */
  keepAside?: string
}

/**
 * Converts the stored text to slices, with initial values for missing fields. It leaves out anything unusable and never
 * fails.
 */
export function readStoredState(text: string | null, initial: StoredState): Restored {
  if (text === null) return { state: {} }
  try {
    const stored = JSON.parse(text)
    if (!isRecord(stored.state)) return { state: {}, keepAside: 'unreadable' }
    const version = typeof stored.version === 'number' ? stored.version : -1
    const migrated = migrate(stored.state, version)
    adoptFormerBranches(migrated)
    const { state, damaged } = layOver(initial, migrated)
    if (version > persistConfig.version) return { state, keepAside: `of the later version ${version}` }
    return damaged.length ? { state, keepAside: `damaged in ${damaged.join(', ')}` } : { state }
  } catch (error) {
    return { state: {}, keepAside: `unusable: ${(error as Error).name}` }
  }
}

function layOver(initial: StoredState, stored: StoredState): { state: StoredState; damaged: string[] } {
  const state: StoredState = {}
  const damaged: string[] = []
  for (const [key, slice] of Object.entries(persistConfig.slices)) {
    if (!(key in stored) || !isRecord(initial[key])) continue
    const found = slice.restore && isRecord(stored[key]) ? slice.restore(stored[key]) : stored[key]
    if (!isRecord(found)) {
      damaged.push(key)
      continue
    }
    const fields: StoredState = {}
    for (const [field, value] of Object.entries(found)) {
      if (!hasSameType(initial[key][field], value)) damaged.push(`${key}.${field}`)
      else if (!slice.recordsIn?.includes(field)) fields[field] = value
      else if (Object.values(value).every(isRecord)) fields[field] = value
      else {
        damaged.push(`${key}.${field}`)
        fields[field] = Array.isArray(value)
          ? value.filter(isRecord)
          : Object.fromEntries(Object.entries(value).filter(([, entry]) => isRecord(entry)))
      }
    }
    const always = Object.entries(initial[key]).filter(([field]) => slice.always?.includes(field) ?? true)
    state[key] = { ...Object.fromEntries(always), ...fields }
    for (const { path } of slice.schema?.safeParse(state[key]).error?.issues ?? []) {
      damaged.push([key, ...path].join('.'))
      resetField(state[key], initial[key], path)
    }
  }
  return { state, damaged }
}

/** Resets a field to its initial value. Lists are reset as a whole. */
function resetField(state: StoredState, initial: StoredState, [name, ...inner]: readonly PropertyKey[]): void {
  const field = String(name)
  if (inner.length && isRecord(state[field])) resetField(state[field], initial[field] ?? {}, inner)
  else if (field in initial) state[field] = initial[field]
  else delete state[field]
}

/** Whether a stored value has the type of the initial one. Without an initial value, any type is allowed. */
function hasSameType(initial: unknown, stored: unknown): boolean {
  return initial === undefined || initial === null || kind(initial) === kind(stored)
}

const kind = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value)
