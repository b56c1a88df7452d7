import { DUPLICATE_LIMITS, type DuplicateLimits } from '../pictures/groups.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Settings } from './settings.ts'

const gates = Object.keys(DUPLICATE_LIMITS) as (keyof DuplicateLimits)[]
type Changes = Partial<Record<string, Record<string, number | null>>>

/** Returns the limits in force: the engine's own, overridden by those that somebody has set. */
export function limitsOf(settings: Settings): DuplicateLimits {
  const kept = settings.get<Changes>('duplicates', {})
  const limits = structuredClone(DUPLICATE_LIMITS)
  for (const gate of gates)
    for (const name in limits[gate]) limits[gate][name] = kept[gate]?.[name] ?? limits[gate][name]!
  return limits
}

/** Sets all of the limits or none. null restores the engine's own value. */
export function changeLimits(settings: Settings, changes: Changes): void {
  const kept = settings.get<Changes>('duplicates', {})
  for (const [gate, values] of Object.entries(changes))
    for (const [name, value] of Object.entries(values ?? {})) {
      const own = DUPLICATE_LIMITS[gate as keyof DuplicateLimits]?.[name]
      if (value !== null && !Number.isFinite(value)) throw new Refusal(400, `"${name}" cannot be set to ${value}`)
      if (value !== null && own === undefined)
        throw new Refusal(400, `This engine does not measure "${gate}.${name}" and knows no limit for it`)
      if (own !== undefined) kept[gate] = { ...kept[gate], [name]: value === own ? null : value }
    }
  settings.set('duplicates', kept)
}
