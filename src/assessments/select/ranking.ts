/*
 * Combines feature flags, the photographer's preferences and local tuning into the settings for
 * ranking images. The two kinds of presets run in parallel: a flag is turned into presets, one is
 * picked by the same stored choice, and local tuning takes precedence. The results meet in the
 * ranking settings together with the duplicate stacking, and the function for new images is built
 * from those. Memoization matters at each stage, because a new object with equal content would
 * look like changed settings.
 */
import { dequal } from 'dequal'
import { z } from 'zod'
import { checkPayload } from '../../clients/flags/payloads.ts'
import { memoize } from '../../core/memoize.ts'
import type { RootState } from '../../core/store.ts'
import { type Flag, selectFlag } from '../../core/surroundings.ts'
import type { RankNewImages } from '../../images/model/assets.ts'
import {
  selectFirstPassPlusEnabled,
  selectFirstPassPlusStrengthPresetId,
  selectZudav2OvivAvailable,
} from '../../preferences/select.ts'
import { rankNewImages } from '../model/rankImages.ts'
import {
  builtInFirstPassPlusPresets,
  builtInZudav2OvivPresets,
  defaultFirstPassPlusConfig,
  defaultStrengthPresetKey,
  defaultZudav2OvivBucketing,
  type FirstPassPlusConfig,
  type FirstPassPlusRankingOptions,
  type Zudav2OvivBucketing,
  zudav2OvivDefaults,
} from '../model/settings.ts'
import type { DuplicateStacking } from '../model/stacks.ts'
import type { ConfigOverrides } from '../state.ts'
import { selectDuplicateStacking } from './stacks.ts'

// ------------------------------------------------------------------------------------------- presets of both rankings

// Flags are fetched every minute. If they are equal, the images must not be ranked again.

interface Presets<Preset> {
  /**
   * Keyed by preset id. The order of the keys matters: it is the order offered to the
   * photographer, and the first one is the last resort among the presets.
   */
  presets: Readonly<Record<string, Preset>>
  /**
   * May name a preset that is not in `presets`, so check it before use.
   */
  defaultPreset?: string
  /** Whether the presets come from the feature flag. */
  fromFlag: boolean
}

/** Returns the photographer's choice, or else the flag's default, the usual preset, or the first one. */
function choosePreset({ presets, defaultPreset }: Presets<unknown>, chosen: string | undefined): string {
  // With presets A and B, default B and the choice "Ruthless", the choice is skipped and B wins.
  // Without a default, the usual key is tried next, and as it is missing too, the result is A.
  // `Object.hasOwn` keeps inherited names such as "constructor" from passing as presets.
  const wanted = [chosen, defaultPreset, defaultStrengthPresetKey]
  return wanted.find(key => key && Object.hasOwn(presets, key)) ?? Object.keys(presets)[0] ?? defaultStrengthPresetKey
}

/**
 * `dequal` compares the flags by content, so a newly fetched but equal flag returns the earlier
 * object. The steps below can then compare by reference.
 */
const firstPassPlusPresets = memoize((flag: Flag | undefined): Presets<FirstPassPlusConfig> => {
  const options = flag?.enabled
    ? (flag.payload as { configOptions?: Partial<Presets<FirstPassPlusConfig>> })
    : undefined
  // The default is read apart from the presets. A flag that sends just a default can therefore
  // select one of the built-in presets.
  const { presets, defaultPreset } = options?.configOptions ?? {}
  // An empty object counts as no presets, so the built-in ones stay in use.
  const fromFlag = !!presets && typeof presets === 'object' && Object.keys(presets).length > 0
  return { presets: fromFlag ? completed(presets) : builtInFirstPassPlusPresets, defaultPreset, fromFlag }
}, dequal)
/** Fills in missing values, because a preset from the flag may contain only what it changes. */
const completed = (presets: Readonly<Record<string, Partial<FirstPassPlusConfig>>>) =>
  Object.fromEntries(
    Object.entries(presets).map(([id, preset]) => [
      id,
      { ...(builtInFirstPassPlusPresets[id] ?? defaultFirstPassPlusConfig), ...preset },
    ]),
  )
/**
 * Shared by the selectors of ids, configuration and source, so that they agree on one set of
 * presets.
 */
const selectPresets = (state: RootState) => firstPassPlusPresets(selectFlag(state, 'firstPassPlus'))

/**
 * One shared array, so that the selector does not return a new empty list at each call.
 */
const none: readonly string[] = []
const keysOf = memoize(({ presets, fromFlag }: Presets<unknown>) => (fromFlag ? Object.keys(presets) : none))
/** Returns the presets that the photographer can choose from: those of the flag, in its order. */
export const selectOfferedStrengthPresetIds = (state: RootState): readonly string[] => keysOf(selectPresets(state))
const noPresets: Readonly<Record<string, FirstPassPlusConfig>> = {}
/**
 * Returns an empty record while the built-in presets are in use, so callers can tell that the flag
 * offers none.
 */
export function selectFirstPassPlusFlagPresets(state: RootState): Readonly<Record<string, FirstPassPlusConfig>> {
  const { presets, fromFlag } = selectPresets(state)
  return fromFlag ? presets : noPresets
}
export const selectEffectiveStrengthPresetId = (state: RootState): string =>
  choosePreset(selectPresets(state), selectFirstPassPlusStrengthPresetId(state))

// ------------------------------------------------------------------------------------------- thresholds

interface PresetSelection {
  config: FirstPassPlusConfig
  /**
   * Tells which step supplied the configuration. A choice that the presets do not contain is not
   * reported as "userPreset".
   */
  source: 'userPreset' | 'defaultPreset' | 'default'
}
/**
 * Tries the choice first, then the flag's default. With built-in presets and the choice
 * "Ruthless", the source is "userPreset"; if the flag offers just A and B with default B, it is
 * "defaultPreset".
 */
const presetSelection = memoize(
  ({ presets, defaultPreset }: Presets<FirstPassPlusConfig>, chosen: string | undefined): PresetSelection => {
    if (chosen && Object.hasOwn(presets, chosen)) return { config: presets[chosen]!, source: 'userPreset' }
    if (defaultPreset && Object.hasOwn(presets, defaultPreset))
      return { config: presets[defaultPreset]!, source: 'defaultPreset' }
    return { config: presets[defaultStrengthPresetKey] ?? defaultFirstPassPlusConfig, source: 'default' }
  },
)
export const selectFirstPassPlusPresetConfig = (state: RootState): PresetSelection =>
  presetSelection(selectPresets(state), selectFirstPassPlusStrengthPresetId(state))

/**
 * The merge is shallow: an override of a nested field such as `multiImageStdThresholds` replaces
 * the whole object, so it has to be complete.
 */
const withOverrides = memoize((config: FirstPassPlusConfig, overrides: ConfigOverrides): FirstPassPlusConfig => {
  // Drops null and undefined but keeps 0, which is a real threshold.
  const given = Object.entries(overrides).filter(([, value]) => value != null)
  // Without overrides the preset's own object is returned, so its identity does not change.
  return given.length ? { ...config, ...Object.fromEntries(given) } : config
})
/** Returns the current thresholds, including changes from the tuning panel. */
export const selectFirstPassPlusConfig = (state: RootState): FirstPassPlusConfig =>
  withOverrides(selectFirstPassPlusPresetConfig(state).config, state.firstPassPlusDebugPreferences)

export const hasLocalFirstPassPlusTuning = (state: RootState): boolean =>
  Object.values(state.firstPassPlusDebugPreferences).some(value => value !== null)
/** Returns the source of the current thresholds, for the tuning panel. */
export function firstPassPlusSource(state: RootState): 'local' | 'flag' | 'default' {
  // Local tuning is checked first, because a single override already makes the thresholds differ
  // from the preset.
  if (hasLocalFirstPassPlusTuning(state)) return 'local'
  return selectFirstPassPlusPresetConfig(state).source === 'default' ? 'default' : 'flag'
}

// ------------------------------------------------------------------------------------------- buckets of ranking scores

const factor = z.number().min(0)
/**
 * The floor may be negative, while the factors and gaps must be at least 0. A missing field takes
 * its default, so `{ minStd: 3 }` becomes a complete bucketing.
 */
const bucketing = z.object({
  undesirableFloor: z.number().default(zudav2OvivDefaults.undesirableFloor),
  belowStdFactor: factor.default(zudav2OvivDefaults.belowStdFactor),
  averageStdFactor: factor.default(zudav2OvivDefaults.averageStdFactor),
  belowPairGap: factor.default(zudav2OvivDefaults.belowPairGap),
  averagePairGap: factor.default(zudav2OvivDefaults.averagePairGap),
  minStd: factor.default(zudav2OvivDefaults.minStd),
})
/**
 * `prefault` passes `{}` through the inner schema, so a payload without `configOptions` still ends
 * up with an empty `presets`. One value out of range, such as a `minStd` of -3, fails the whole
 * payload and not just its preset.
 */
const bucketingPayload = z.object({
  configOptions: z
    .object({ defaultPreset: z.string().optional(), presets: z.record(z.string(), bucketing).default({}) })
    .prefault({}),
})

/**
 * A missing or disabled flag is checked as null, which leads to the built-in presets.
 */
const zudav2Oviv = memoize((flag: Flag | undefined): Presets<Zudav2OvivBucketing> => {
  const { presets, defaultPreset } = checkPayload(bucketingPayload, flag?.enabled ? flag.payload : null).configOptions
  const fromFlag = Object.keys(presets).length > 0
  return { presets: fromFlag ? presets : builtInZudav2OvivPresets, defaultPreset, fromFlag }
}, dequal)
export const zudav2OvivPresets = (state: RootState) => zudav2Oviv(selectFlag(state, 'zudav2Oviv'))

/**
 * Reads the same stored choice as the other ranking, so one setting of the strength drives both.
 */
export const selectZudav2OvivPresetKey = (state: RootState): string =>
  choosePreset(zudav2OvivPresets(state), selectFirstPassPlusStrengthPresetId(state))

const withLocalBucketing = memoize((local: Zudav2OvivBucketing) => ({ ...defaultZudav2OvivBucketing, ...local }))
export function selectZudav2OvivBucketing(state: RootState): Zudav2OvivBucketing {
  // Local values replace the preset instead of being laid over it. The reducers start from the
  // resolved bucketing, so the preset's other values are already in there.
  const local = state.zudav2OvivDebug.bucketing
  if (local) return withLocalBucketing(local)
  return zudav2OvivPresets(state).presets[selectZudav2OvivPresetKey(state)] ?? defaultZudav2OvivBucketing
}

export const hasLocalZudav2OvivBucketing = (state: RootState): boolean => state.zudav2OvivDebug.bucketing !== null
export function zudav2OvivSource(state: RootState): 'local' | 'flag' | 'default' {
  if (hasLocalZudav2OvivBucketing(state)) return 'local'
  return zudav2OvivPresets(state).fromFlag ? 'flag' : 'default'
}

// ------------------------------------------------------------------------------------------------ input of the ranking

const rankingOptions = memoize(
  (zudav2OvivEnabled: boolean, l2rBucketing: Zudav2OvivBucketing): FirstPassPlusRankingOptions => ({
    zudav2OvivEnabled,
    l2rBucketing,
  }),
)
/**
 * The score needs both the availability and the debug switch. The bucketing is passed along even
 * when the score is off.
 */
export function selectRankingOptions(state: RootState): FirstPassPlusRankingOptions {
  // each image says itself whether its scene was scanned with this score
  const isEnabled = selectZudav2OvivAvailable(state) && (state.zudav2OvivDebug.enabled ?? true)
  return rankingOptions(isEnabled, selectZudav2OvivBucketing(state))
}

/** All settings that affect how images are ranked. */
export interface RankingSettings {
  /** Absent while ranking is turned off. */
  firstPassPlusConfig?: FirstPassPlusConfig
  firstPassPlusOptions?: FirstPassPlusRankingOptions
  /**
   * Includes the expanded groups, so expanding a stack also changes the settings object.
   */
  duplicateGate?: DuplicateStacking
}

/**
 * Takes the three parts as separate arguments, so that the memoization can compare them one by
 * one.
 */
const rankingSettings = memoize(
  (
    firstPassPlusConfig: RankingSettings['firstPassPlusConfig'],
    firstPassPlusOptions: RankingSettings['firstPassPlusOptions'],
    duplicateGate: RankingSettings['duplicateGate'],
  ): RankingSettings => ({ firstPassPlusConfig, firstPassPlusOptions, duplicateGate }),
)
export const selectRankingSettings = (state: RootState): RankingSettings =>
  rankingSettings(
    selectFirstPassPlusEnabled(state) ? selectFirstPassPlusConfig(state) : undefined,
    selectRankingOptions(state),
    selectDuplicateStacking(state),
  )

/** Returns a function that ranks new images before they are shown. */
export function selectRankNewImages(state: RootState): RankNewImages | undefined {
  // The settings are captured here. A function obtained earlier keeps ranking with the old ones,
  // so select it again after a change.
  const { firstPassPlusConfig, firstPassPlusOptions, duplicateGate } = selectRankingSettings(state)
  if (!firstPassPlusConfig) return undefined
  return images => rankNewImages(images, firstPassPlusConfig, firstPassPlusOptions, duplicateGate)
}
