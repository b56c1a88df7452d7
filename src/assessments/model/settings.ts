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
  /** A smaller spread of the scores is not significant. */
  minStdThreshold: number
  multiImageStdThresholds: StdFactors
  unknownStdThresholds: StdFactors
  /** Gaps and factors are divided by these, so a larger value flags more images. */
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

/** Values for fields that a flag's preset leaves out. The bucketing used by default is `defaultZudav2OvivBucketing`. */
export const zudav2OvivDefaults: Zudav2OvivBucketing = {
  undesirableFloor: -2.25,
  belowStdFactor: 0.2,
  averageStdFactor: 0.1,
  belowPairGap: 0.3,
  averagePairGap: 0.2,
  minStd: 0.1,
}
/** Used until the photographer chooses another strength. */
export const defaultZudav2OvivBucketing: Zudav2OvivBucketing = {
  ...zudav2OvivDefaults,
  belowStdFactor: 0.5,
  averageStdFactor: 0.25,
}

export const defaultStrengthPresetKey = 'Balanced'
/** Among photographs of people, these presets class about 40, 26 and 12 percent as below average or undesirable. */
export const builtInZudav2OvivPresets: Readonly<Record<string, Zudav2OvivBucketing>> = {
  Ruthless: {
    // also makes soft photographs undesirable, not only those that are out of focus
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
    // still separates closed eyes, which score 1 lower than open ones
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

/**
 * Converts a bucketing into thresholds. The engine's red and grey scores are 2.25 higher than its ranking score, so
 * both rankings cut at the same image.
 */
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

/** Presets from a feature flag can have other keys. For these the key itself is shown, without an explanation. */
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
