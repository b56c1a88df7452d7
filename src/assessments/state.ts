/*
 * Holds the state behind the assessment of images: local tuning of both rankings, the count of
 * strength changes, the shoot highlights and the faces of the active image. The tuning slices
 * store just what differs from the presets, with null meaning no override, and the ranking
 * selectors merge them later. Reducers that assign to `state` rely on Immer, which Redux Toolkit
 * applies, while those that return a value replace the whole state.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { Face } from './model/faces.ts'
import {
  defaultFirstPassPlusConfig,
  type FirstPassPlusConfig,
  type StdFactors,
  type Zudav2OvivBucketing,
} from './model/settings.ts'

/**
 * Adds these slices to the shared state type by declaration merging. It affects types alone: the
 * reducers still have to be registered in the store under the same keys.
 */
declare module '../core/store.ts' {
  interface RootState {
    detectedElements: DetectedElements
    firstPassPlusDebugPreferences: ReturnType<typeof firstPassPlusDebugPreferences.reducer>
    firstPassPlusSession: ReturnType<typeof firstPassPlusSession.reducer>
    shootHighlights: ReturnType<typeof shootHighlights.reducer>
    zudav2OvivDebug: Zudav2OvivDebug
  }
}

/** Thresholds that the internal tuning panel overrides. Null keeps the value of the current preset. */
export type ConfigOverrides = { [Field in keyof FirstPassPlusConfig]: FirstPassPlusConfig[Field] | null }

/**
 * Also serves as the list of fields that `setEntireConfig` accepts, so a new threshold has to be
 * added here.
 */
const noOverrides: ConfigOverrides = {
  hardRejectRedThreshold: null,
  twoImageStdThresholdRedBase: null,
  twoImageStdThresholdGreyBase: null,
  minStdThreshold: null,
  multiImageStdThresholds: null,
  unknownStdThresholds: null,
  redStrictnessFactor: null,
  greyStrictnessFactor: null,
}

/**
 * Builds a reducer for one field. The type parameter ties the payload to that field, so a number
 * cannot be sent to a field that holds factors.
 */
const set =
  <Field extends keyof FirstPassPlusConfig>(field: Field) =>
  (state: ConfigOverrides, { payload }: PayloadAction<FirstPassPlusConfig[Field] | null>) => {
    state[field] = payload
  }
const setFactor =
  (field: 'multiImageStdThresholds' | 'unknownStdThresholds', factor: keyof StdFactors) =>
  (state: ConfigOverrides, { payload }: PayloadAction<number>) => {
    // Stores the complete object even though one factor changes, because overrides replace nested
    // fields as a whole. Writing just the changed factor would leave the others missing.
    state[field] = { ...(state[field] ?? defaultFirstPassPlusConfig[field]), [factor]: payload }
  }

export const firstPassPlusDebugPreferences = createSlice({
  name: 'firstPassPlusDebugPreferences',
  initialState: noOverrides,
  reducers: {
    setHardRejectRedThreshold: set('hardRejectRedThreshold'),
    setTwoImageStdThresholdRedBase: set('twoImageStdThresholdRedBase'),
    setTwoImageStdThresholdGreyBase: set('twoImageStdThresholdGreyBase'),
    setMinStdThreshold: set('minStdThreshold'),
    setRedStrictnessFactor: set('redStrictnessFactor'),
    setGreyStrictnessFactor: set('greyStrictnessFactor'),
    setMultiImageStdFactorRed: setFactor('multiImageStdThresholds', 'stdFactorRed'),
    setMultiImageStdFactorGrey: setFactor('multiImageStdThresholds', 'stdFactorGrey'),
    setUnknownStdFactorRed: setFactor('unknownStdThresholds', 'stdFactorRed'),
    setUnknownStdFactorGrey: setFactor('unknownStdThresholds', 'stdFactorGrey'),
    // Changes just the fields that are present: undefined leaves a field alone and null clears its
    // override. Unknown keys in the payload are ignored, because the loop runs over the known
    // fields.
    setEntireConfig(state, { payload }: PayloadAction<Partial<ConfigOverrides>>) {
      for (const field of Object.keys(noOverrides) as (keyof ConfigOverrides)[])
        if (payload[field] !== undefined) Object.assign(state, { [field]: payload[field] })
    },
    resetToDefaults: () => noOverrides,
  },
})

interface Zudav2OvivDebug {
  /** Overrides the current preset. */
  bucketing: Zudav2OvivBucketing | null
  /**
   * Can turn the score off locally, but not on where it is unavailable, since the selector
   * requires both.
   */
  enabled: boolean
}
type Knob = keyof Zudav2OvivBucketing
/** `resolved` is the bucketing before the change. */
type KnobChange = PayloadAction<{ value: number; resolved: Zudav2OvivBucketing }>

/**
 * The first turn copies the resolved bucketing, so from then on the other knobs are fixed too and
 * no longer follow the preset. Later turns build on the local values and ignore `resolved`. A
 * value of -3 is raised to 0, except for the floor, whose lower limit is minus infinity.
 */
const turn =
  (knob: Knob, lowest = 0) =>
  (state: Zudav2OvivDebug, { payload: { value, resolved } }: KnobChange) => {
    state.bucketing = { ...(state.bucketing ?? resolved), [knob]: Math.max(value, lowest) }
  }

export const zudav2OvivDebug = createSlice({
  name: 'zudav2OvivDebug',
  initialState: { bucketing: null, enabled: true } as Zudav2OvivDebug,
  reducers: {
    setL2RUndesirableFloor: turn('undesirableFloor', Number.NEGATIVE_INFINITY),
    setL2RBelowStdFactor: turn('belowStdFactor'),
    setL2RAverageStdFactor: turn('averageStdFactor'),
    setL2RBelowPairGap: turn('belowPairGap'),
    setL2RAveragePairGap: turn('averagePairGap'),
    setL2RMinStd: turn('minStd'),
    setEntireL2RBucketing(state, { payload }: PayloadAction<Zudav2OvivBucketing | null>) {
      state.bucketing = payload
    },
    // Here `resolved` has to hold the values without local changes, or else the knob would be set
    // to what it already is.
    resetL2RKnob(state, { payload }: PayloadAction<{ knob: Knob; resolved: Zudav2OvivBucketing }>) {
      const { knob, resolved } = payload
      if (!state.bucketing) return
      state.bucketing[knob] = resolved[knob]
      const knobs = Object.keys(resolved) as Knob[]
      // Once nothing differs, the override is removed, so that the preset applies again and the
      // source is no longer reported as local. If `minStd` was the only change, from 3 to 5,
      // resetting it ends the override.
      if (knobs.every(other => state.bucketing![other] === resolved[other])) state.bucketing = null
    },
    clearL2RBucketing(state) {
      state.bucketing = null
    },
    toggleZudav2OvivEnabled(state) {
      state.enabled = !state.enabled
    },
  },
})

/** How often the photographer has changed the strength since the window opened. */
export const firstPassPlusSession = createSlice({
  name: 'firstPassPlusSession',
  initialState: { strengthPresetChangeCountThisSession: 0 },
  reducers: {
    incrementFirstPassPlusStrengthPresetChangeCount(state) {
      state.strengthPresetChangeCountThisSession++
    },
  },
})
export const { incrementFirstPassPlusStrengthPresetChangeCount } = firstPassPlusSession.actions

/** The best photographs of a shoot: one from each group of similar ones is promoted. */
export interface ShootHighlights {
  /**
   * The slice holds one result at a time, so this id tells which project it belongs to.
   */
  projectId: string
  undesirableFloor: number
  enabled: boolean
  totalSceneCount: number
  scoredSceneCount: number
  eligibleSceneCount: number
  droppedSceneCount: number
  groups: { id: string; primaryAssetId: string; memberAssetIds: string[] }[]
}

/**
 * A refresh starts with an invalidation and ends when a result is set, cleared or abandoned. The
 * earlier highlights stay in place in the meantime.
 */
export const shootHighlights = createSlice({
  name: 'shootHighlights',
  initialState: { highlights: null as ShootHighlights | null, invalidationCount: 0, refreshing: false },
  reducers: {
    setShootHighlights(state, { payload }: PayloadAction<ShootHighlights>) {
      state.highlights = payload
      state.refreshing = false
    },
    // The count is left as it is, because setting it back would look like another change to
    // whoever watches it.
    shootHighlightsCleared(state) {
      state.highlights = null
      state.refreshing = false
    },
    /** Makes the loader fetch the highlights again, because it watches the count. */
    shootHighlightsInvalidated(state) {
      // Counting up makes a repeated request visible even while `refreshing` is already true.
      state.invalidationCount++
      state.refreshing = true
    },
    // Ends the refresh without a new result and keeps the highlights that were there before.
    shootHighlightsRefreshAbandoned(state) {
      state.refreshing = false
    },
  },
})
export const {
  setShootHighlights,
  shootHighlightsCleared,
  shootHighlightsInvalidated,
  shootHighlightsRefreshAbandoned,
} = shootHighlights.actions

interface DetectedElements {
  /** The faces as in the stored picture. They can still belong to the previous image: check `imageId`. */
  activeImageFaces: { imageId: string; faces: readonly Face[] } | null
}
export const detectedElements = createSlice({
  name: 'detectedElements',
  initialState: { activeImageFaces: null } as DetectedElements,
  reducers: {
    // Image id and faces are replaced together, so they cannot get mixed up between images. Null
    // clears both.
    setImageFaces: (_, { payload }: PayloadAction<DetectedElements['activeImageFaces']>) => ({
      activeImageFaces: payload,
    }),
  },
})
export const { setImageFaces } = detectedElements.actions
