import type { Seen } from '../pictures/find/lightSeen.ts'
import type { DevelopSettings } from './settings.ts'

/** Those that a style may fit to the light of each photograph. */
const LIMITS = {
  warmth: 120,
  tint: 60,
  exposure: 2.5,
  contrast: 100,
  highlights: 100,
  shadows: 100,
  whites: 100,
  blacks: 100,
} as const satisfies Partial<Record<keyof DevelopSettings, number>>
export type Fitted = keyof typeof LIMITS
export const FITTED = Object.keys(LIMITS) as Fitted[]

/** What makes a style: of the maker's it is written down, of the photographer's own it has been learned. */
export interface StyleModel {
  /** For a photograph in usual light. */
  settings: DevelopSettings
  /** So much is added for each unit by which the light is another. */
  follows?: { [Setting in Fitted]?: Partial<Seen> }
  /** Light in which it was learned, where that is another than usual: from the least over the middle to the most. */
  light?: { [Name in keyof Seen]?: [least: number, middle: number, most: number] }
  /** As far as the photographer went. */
  within?: { [Setting in Fitted]?: [least: number, most: number] }
}

/** How this photograph is developed in this style. */
export function settingsFor(
  { settings, follows = {}, light = {}, within = {} }: StyleModel,
  seen: Seen,
): DevelopSettings {
  const fitted = { ...settings }
  for (const name of FITTED) {
    const added = (Object.entries(follows[name] ?? {}) as [keyof Seen, number][]).reduce(
      (sum, [unit, factor]) => sum + factor * awayFromUsual(seen[unit], light[unit]),
      0,
    )
    const [least, most] = within[name] ?? [-LIMITS[name], LIMITS[name]]
    const value = Math.max(least, Math.min(most, settings[name] + added))
    fitted[name] = name === 'exposure' ? Number(value.toFixed(2)) : Math.round(value)
  }
  return fitted
}

function awayFromUsual(value: number | undefined, learned: [number, number, number] | undefined): number {
  if (!learned) return value ?? 0
  const [least, middle, most] = learned
  return Math.max(least, Math.min(most, value ?? middle)) - middle
}
