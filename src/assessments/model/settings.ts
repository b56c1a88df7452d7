import type { PlainMessageId } from '../../ui/locales/messages.ts'

export interface StdFactors {
  stdFactorRed: number
  stdFactorGrey: number
}

/** Thresholds of the ranking by the engine's two assessment scores ("red" and "grey"). */
export interface FirstPassPlusConfig {
  hardRejectRedThreshold: number
  twoImageStdThresholdRedBase: number
  twoImageStdThresholdGreyBase: number
  /** A spread up to this says nothing. */
  minStdThreshold: number
  multiImageStdThresholds: StdFactors
  unknownStdThresholds: StdFactors
  /** They divide gaps and factors: a larger one flags more images. */
  redStrictnessFactor: number
  greyStrictnessFactor: number
}

/** Thresholds of the ranking by the engine's scene ranking score. */
export interface Zudav2OvivBucketing {
  undesirableFloor: number
  belowStdFactor: number
  averageStdFactor: number
  belowPairGap: number
  averagePairGap: number
  minStd: number
}

export interface FirstPassPlusRankingOptions {
  zudav2OvivEnabled: boolean
  l2rBucketing?: Partial<Zudav2OvivBucketing>
}

/** The engine's red and grey scores lie 2.25 above its ranking score: both rankings cut at the same image. */
export const defaultFirstPassPlusConfig: FirstPassPlusConfig = {
  hardRejectRedThreshold: 0,
  twoImageStdThresholdRedBase: 0.3,
  twoImageStdThresholdGreyBase: 0.2,
  minStdThreshold: 0.1,
  multiImageStdThresholds: { stdFactorRed: 0.2, stdFactorGrey: 0.1 },
  unknownStdThresholds: { stdFactorRed: 0.2, stdFactorGrey: 0.1 },
  redStrictnessFactor: 1,
  greyStrictnessFactor: 1,
}

export const zudav2OvivDefaults: Zudav2OvivBucketing = {
  undesirableFloor: -2.25,
  belowStdFactor: 0.2,
  averageStdFactor: 0.1,
  belowPairGap: 0.3,
  averagePairGap: 0.2,
  minStd: 0.1,
}
export const defaultZudav2OvivBucketing = zudav2OvivDefaults

export const defaultStrengthPresetKey = 'Balanced'
/** Even a cautious ranking tells closed eyes from open ones, which lie 1 apart. */
const strictness = { Ruthless: 2, Balanced: 1, Cautious: 0.4 }

export const builtInFirstPassPlusPresets = presets<FirstPassPlusConfig>(factor => ({
  ...defaultFirstPassPlusConfig,
  redStrictnessFactor: factor,
  greyStrictnessFactor: factor,
}))

export const builtInZudav2OvivPresets = presets<Zudav2OvivBucketing>(factor => ({
  ...defaultZudav2OvivBucketing,
  belowStdFactor: defaultZudav2OvivBucketing.belowStdFactor / factor,
  averageStdFactor: defaultZudav2OvivBucketing.averageStdFactor / factor,
  belowPairGap: defaultZudav2OvivBucketing.belowPairGap / factor,
  averagePairGap: defaultZudav2OvivBucketing.averagePairGap / factor,
}))

function presets<T>(preset: (strictness: number) => T): Readonly<Record<string, T>> {
  return Object.fromEntries(Object.entries(strictness).map(([key, factor]) => [key, preset(factor)]))
}

/** Presets of a feature flag may have other keys: those show the key itself, and no explanation. */
export const strengthPresetLabelIds: Readonly<Record<string, PlainMessageId>> = {
  Ruthless: 'preferences.firstPassPlus.strength.ruthless',
  Balanced: 'preferences.firstPassPlus.strength.balanced',
  Cautious: 'preferences.firstPassPlus.strength.cautious',
}
export const strengthPresetTooltipIds: Readonly<Record<string, PlainMessageId>> = {
  Ruthless: 'preferences.firstPassPlus.strength.ruthless.tooltip',
  Balanced: 'preferences.firstPassPlus.strength.balanced.tooltip',
  Cautious: 'preferences.firstPassPlus.strength.cautious.tooltip',
}
