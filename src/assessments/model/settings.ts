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

/** Of a single knob that a bucketing does not name; the bucketing that usually holds is the next one. */
export const zudav2OvivDefaults: Zudav2OvivBucketing = {
  undesirableFloor: -2.25,
  belowStdFactor: 0.2,
  averageStdFactor: 0.1,
  belowPairGap: 0.3,
  averagePairGap: 0.2,
  minStd: 0.1,
}
/** Holds for whoever has chosen no other strength. */
export const defaultZudav2OvivBucketing: Zudav2OvivBucketing = {
  ...zudav2OvivDefaults,
  belowStdFactor: 0.5,
  averageStdFactor: 0.25,
}

export const defaultStrengthPresetKey = 'Balanced'
/** Of photographs with people they call about 40, 26 and 12 of a hundred below average or undesirable. */
export const builtInZudav2OvivPresets: Readonly<Record<string, Zudav2OvivBucketing>> = {
  Ruthless: {
    // soft ones are undesirable already, not only those that are out of focus
    undesirableFloor: 0.5,
    belowStdFactor: 0.05,
    averageStdFactor: 0,
    belowPairGap: 0.15,
    averagePairGap: 0.1,
    minStd: 0.05,
  },
  Balanced: defaultZudav2OvivBucketing,
  Cautious: {
    undesirableFloor: -2.25,
    // closed eyes, which lie 1 below open ones, are told apart still
    belowStdFactor: 1,
    averageStdFactor: 0.5,
    belowPairGap: 0.5,
    averagePairGap: 0.3,
    minStd: 0.2,
  },
}

export const defaultFirstPassPlusConfig = thresholdsLike(defaultZudav2OvivBucketing)
export const builtInFirstPassPlusPresets: Readonly<Record<string, FirstPassPlusConfig>> = Object.fromEntries(
  Object.entries(builtInZudav2OvivPresets).map(([key, bucketing]) => [key, thresholdsLike(bucketing)]),
)

/** The engine's red and grey scores lie 2.25 above its ranking score: both rankings cut at the same image. */
function thresholdsLike(bucketing: Zudav2OvivBucketing): FirstPassPlusConfig {
  const factors = { stdFactorRed: bucketing.belowStdFactor, stdFactorGrey: bucketing.averageStdFactor }
  return {
    hardRejectRedThreshold: bucketing.undesirableFloor + 2.25,
    twoImageStdThresholdRedBase: bucketing.belowPairGap,
    twoImageStdThresholdGreyBase: bucketing.averagePairGap,
    minStdThreshold: bucketing.minStd,
    multiImageStdThresholds: factors,
    unknownStdThresholds: factors,
    redStrictnessFactor: 1,
    greyStrictnessFactor: 1,
  }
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
