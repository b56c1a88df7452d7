import type { Light } from './light.ts'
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

/** What makes a style: of the maker's it is written down, of the photographer's own it has been learned. */
export interface StyleModel {
  /** For a photograph in usual light. */
  settings: DevelopSettings
  /** So much is added for each unit by which the light is another. */
  follows?: { [Setting in Fitted]?: Partial<Light> }
}

/** How this photograph is developed in this style. */
export function settingsFor({ settings, follows = {} }: StyleModel, light: Light): DevelopSettings {
  const fitted = { ...settings }
  for (const name of Object.keys(LIMITS) as Fitted[]) {
    const added = Object.entries(follows[name] ?? {}).reduce(
      (sum, [unit, factor]) => sum + factor * light[unit as keyof Light],
      0,
    )
    const value = Math.max(-LIMITS[name], Math.min(LIMITS[name], settings[name] + added))
    fitted[name] = name === 'exposure' ? Number(value.toFixed(2)) : Math.round(value)
  }
  return fitted
}
