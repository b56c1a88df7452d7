/*
 * Keeps the flag values that a developer has set, and lays them over the flags of the service. The
 * setters all go through `update`, which stores the new record and then tells subscribers. The
 * merge is separate and pure: it takes toggles and overrides and leaves both unchanged.
 */
import { disabledVariant, type Toggle, type ToggleVariant } from '../../../platform/cloud/contract.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { persistedJson } from '../../core/persistedValue.ts'

/** A flag's value set by a developer, which replaces the real one. */
interface FlagOverride {
  enabled: boolean
  /**
   * Has no `enabled` of its own: `applyFlagOverride` turns the variant on whenever the flag is on.
   */
  variant?: Omit<ToggleVariant, 'enabled'>
}
export type FlagOverrides = Readonly<Record<string, FlagOverride>>

const stored = persistedJson<FlagOverrides>('dt.featureFlagOverrides', {})

/** Keeps the overrides of flags. They outlive the window. */
class FlagOverrideStore extends ExternalStore<FlagOverrides> {
  getSnapshot = (): FlagOverrides => stored.get()

  setEnabled(name: string, enabled: boolean): void {
    // Keeps a variant that was set before, so switching a flag off and on again brings it back.
    this.update(overrides => ({ ...overrides, [name]: { ...overrides[name], enabled } }))
  }
  setVariant(name: string, variant: string, payload?: unknown): void {
    // Leaving out the payload gives a variant without one, whereas null is stored as the JSON text
    // 'null'.
    const content = payload === undefined ? undefined : { payload: describe(payload) }
    this.update(overrides => ({ ...overrides, [name]: { enabled: true, variant: { name: variant, ...content } } }))
  }
  clear(name: string): void {
    this.update(({ [name]: _, ...others }) => others)
  }
  clearAll(): void {
    this.update(() => ({}))
  }

  private update(change: (overrides: FlagOverrides) => FlagOverrides): void {
    // Must come before the notification, because subscribers read the stored value through
    // `getSnapshot`.
    stored.set(change)
    this.notifySubscribers()
  }
}
export const flagOverrideStore = new FlagOverrideStore()

/** Applies overrides to the flags. Flags that exist only as overrides come last. */
export function mergeFlagOverrides(toggles: readonly Toggle[], overrides: FlagOverrides): readonly Toggle[] {
  const names = Object.keys(overrides)
  if (!names.length) return toggles
  const known = new Set(toggles.map(({ name }) => name))
  return [
    ...toggles.map(toggle => {
      // Without `hasOwn`, a flag named 'constructor' would find the inherited property of the
      // record and count as overridden.
      const override = Object.hasOwn(overrides, toggle.name) && overrides[toggle.name]
      return override ? applyFlagOverride(toggle.name, override, toggle) : toggle
    }),
    ...names.filter(name => !known.has(name)).map(name => applyFlagOverride(name, overrides[name]!)),
  ]
}

function applyFlagOverride(name: string, { enabled, variant }: FlagOverride, toggle?: Toggle): Toggle {
  // The override's variant wins, then the flag's own, then the disabled one.
  const own = variant ? { ...variant, enabled: true } : (toggle?.variant ?? disabledVariant)
  return { impressionData: false, ...toggle, name, enabled, variant: enabled ? own : disabledVariant }
}

function describe(payload: unknown): ToggleVariant['payload'] {
  if (typeof payload === 'string') return { type: 'string', value: payload }
  if (typeof payload === 'number') return { type: 'number', value: String(payload) }
  return { type: 'json', value: JSON.stringify(payload) }
}
