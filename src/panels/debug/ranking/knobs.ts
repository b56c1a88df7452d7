import {
  defaultFirstPassPlusConfig,
  defaultZudav2OvivBucketing,
  type FirstPassPlusConfig,
  type Zudav2OvivBucketing,
} from '../../../assessments/model/settings.ts'
import {
  selectFirstPassPlusConfig,
  selectZudav2OvivBucketing,
  selectZudav2OvivPresetKey,
  zudav2OvivPresets,
} from '../../../assessments/select/ranking.ts'
import { firstPassPlusDebugPreferences, zudav2OvivDebug } from '../../../assessments/state.ts'
import type { AppDispatch, RootState } from '../../../core/store.ts'

/** A threshold with a slider. */
export interface Knob {
  label: string
  min: number
  max: number
  step: number
  help: string
  select: (state: RootState) => number
  turn: (value: number, dispatch: AppDispatch, state: RootState) => void
  reset: (dispatch: AppDispatch, state: RootState) => void
}
export interface KnobSection {
  title: string
  help: string
  knobs: readonly Knob[]
  /** Whether the section is behind the button for advanced settings. */
  isAdvanced?: boolean
}

// ------------------------------------------------------------------------------------------- by assessment scores

const own = firstPassPlusDebugPreferences.actions
type Setter = (value: number) => Parameters<AppDispatch>[0]

function scoreKnob(
  knob: Pick<Knob, 'label' | 'min' | 'max' | 'step' | 'help'>,
  read: (config: FirstPassPlusConfig) => number,
  set: Setter,
): Knob {
  return {
    ...knob,
    select: state => read(selectFirstPassPlusConfig(state)),
    turn: (value, dispatch) => dispatch(set(value)),
    reset: dispatch => dispatch(set(read(defaultFirstPassPlusConfig))),
  }
}
/** The range of the engine's scores. */
const score = { min: 0, max: 5, step: 0.05 }
const factor = { min: 0, max: 3, step: 0.05 }
const strictness = { min: 0.5, max: 5, step: 0.1 }

export const firstPassPlusKnobs: readonly KnobSection[] = [
  {
    title: 'General Thresholds',
    help: 'Basic rules that apply to all images. These help decide which images to keep and which to throw out early.',
    knobs: [
      scoreKnob(
        {
          label: 'Hard Reject Red Threshold',
          ...score,
          help: 'Any photo with a red score below this gets instantly hard-rejected (marked dark red). This is the absolute cutoff - nothing below passes.',
        },
        config => config.hardRejectRedThreshold,
        own.setHardRejectRedThreshold,
      ),
      scoreKnob(
        {
          label: 'Min Std Threshold',
          min: 0,
          max: 1,
          step: 0.01,
          help: "Checks if there's enough variety in the scores. If standard deviation is above this, we use smart stats. If below, we just use the hard cutoffs.",
        },
        config => config.minStdThreshold,
        own.setMinStdThreshold,
      ),
    ],
  },
  {
    title: 'Strictness Controls',
    help: 'Simple controls to shift boundaries between ranking categories. Higher values = stricter (more rejections/downgrades). 1.0 = normal, 1.5 = 50% stricter, 0.5 = half as strict.',
    knobs: [
      scoreKnob(
        {
          label: 'Grey Strictness',
          ...strictness,
          help: 'Controls how many images get downgraded to grey. Higher = more strict (downgrade more images). Applies uniformly across all scenarios.',
        },
        config => config.greyStrictnessFactor,
        own.setGreyStrictnessFactor,
      ),
      scoreKnob(
        {
          label: 'Red Strictness',
          ...strictness,
          help: 'Controls how many images get rejected as red/dark red. Higher = more strict (reject more images). Applies uniformly across all scenarios.',
        },
        config => config.redStrictnessFactor,
        own.setRedStrictnessFactor,
      ),
    ],
  },
  {
    title: 'Two Image Scenes',
    isAdvanced: true,
    help: 'Rules used when comparing just 2 photos. These starting numbers help decide which of the 2 photos is better.',
    knobs: [
      scoreKnob(
        {
          label: 'Red Base',
          ...factor,
          help: 'When comparing 2 photos: if the difference between their red scores is bigger than this, the worse one gets rejected. Higher = harder to reject.',
        },
        config => config.twoImageStdThresholdRedBase,
        own.setTwoImageStdThresholdRedBase,
      ),
      scoreKnob(
        {
          label: 'Grey Base',
          ...factor,
          help: 'When comparing 2 non-rejected photos: if the difference between their grey scores is bigger than this, the worse one gets downgraded. Higher = harder to downgrade.',
        },
        config => config.twoImageStdThresholdGreyBase,
        own.setTwoImageStdThresholdGreyBase,
      ),
    ],
  },
  {
    title: 'Multi-Image Scenes',
    isAdvanced: true,
    help: 'Rules for comparing 3 or more photos at once. These numbers multiply the base values to adjust how picky we are.',
    knobs: [
      scoreKnob(
        {
          label: 'Red Factor',
          ...factor,
          help: 'Formula: cutoff = median - (factor × std dev). Photos below the cutoff get rejected. Higher factor = fewer rejections.',
        },
        config => config.multiImageStdThresholds.stdFactorRed,
        own.setMultiImageStdFactorRed,
      ),
      scoreKnob(
        {
          label: 'Grey Factor',
          ...factor,
          help: 'Formula: cutoff = median - (factor × std dev). Non-rejected photos below the cutoff get downgraded. Higher factor = fewer downgrades.',
        },
        config => config.multiImageStdThresholds.stdFactorGrey,
        own.setMultiImageStdFactorGrey,
      ),
    ],
  },
  {
    title: 'Unknown Context',
    isAdvanced: true,
    help: "Backup rules used when we can't figure out what kind of scene it is. Think of these as 'best guess' settings.",
    knobs: [
      scoreKnob(
        {
          label: 'Red Factor',
          ...factor,
          help: "Same as multi-image red factor, but used when we can't determine the scene type.",
        },
        config => config.unknownStdThresholds.stdFactorRed,
        own.setUnknownStdFactorRed,
      ),
      scoreKnob(
        {
          label: 'Grey Factor',
          ...factor,
          help: "Same as multi-image grey factor, but used when we can't determine the scene type.",
        },
        config => config.unknownStdThresholds.stdFactorGrey,
        own.setUnknownStdFactorGrey,
      ),
    ],
  },
]

// ------------------------------------------------------------------------------------------- by ranking scores

const bucketing = zudav2OvivDebug.actions
/** Returns the bucketing without the changes made here. */
const presetBucketing = (state: RootState): Zudav2OvivBucketing =>
  zudav2OvivPresets(state).presets[selectZudav2OvivPresetKey(state)] ?? defaultZudav2OvivBucketing

function bucketKnob(
  knob: keyof Zudav2OvivBucketing,
  set: (change: { value: number; resolved: Zudav2OvivBucketing }) => Parameters<AppDispatch>[0],
  look: Pick<Knob, 'label' | 'min' | 'max' | 'step' | 'help'>,
): Knob {
  return {
    ...look,
    select: state => selectZudav2OvivBucketing(state)[knob],
    turn: (value, dispatch, state) => dispatch(set({ value, resolved: presetBucketing(state) })),
    reset: (dispatch, state) => dispatch(bucketing.resetL2RKnob({ knob, resolved: presetBucketing(state) })),
  }
}

export const zudav2OvivKnobs: readonly KnobSection[] = [
  {
    title: 'Zudav2Oviv Bucketing',
    help: "Buckets a scene by Quorrin's scene_ranking_score when every image in it is scored. Scenes of 3+ cut against their own median; pairs on the gap between them.",
    knobs: [
      bucketKnob('undesirableFloor', bucketing.setL2RUndesirableFloor, {
        label: 'Undesirable Floor',
        min: -5,
        max: 5,
        step: 0.05,
        help: 'Score below which an image is Undesirable, at any scene size. Raise it toward 0 to reject far more.',
      }),
    ],
  },
  {
    title: 'Scenes of 3+',
    help: 'Cuts against the median of the scene.',
    knobs: [
      bucketKnob('belowStdFactor', bucketing.setL2RBelowStdFactor, {
        label: 'Below-Average Std Factor',
        ...factor,
        help: 'First cut, over the images that clear the Undesirable Floor. Of those, ones below (their median − this × their standard deviation) are Below Average. Larger = fewer Below Average.',
      }),
      bucketKnob('averageStdFactor', bucketing.setL2RAverageStdFactor, {
        label: 'Average Std Factor',
        ...factor,
        help: 'Second cut, over the images that survived the first. Of those, ones below (their median − this × their standard deviation) are Average, the rest Above Average. Larger = fewer Average.',
      }),
      bucketKnob('minStd', bucketing.setL2RMinStd, {
        label: 'Min Std',
        min: 0,
        max: 2,
        step: 0.01,
        help: 'Scenes flatter than this skip both cuts entirely. Raise it and more scenes come out uniformly Above Average.',
      }),
    ],
  },
  {
    title: 'Two-image scenes',
    help: 'Cuts by the gap between the two.',
    knobs: [
      bucketKnob('belowPairGap', bucketing.setL2RBelowPairGap, {
        label: 'Below-Average Pair Gap',
        ...factor,
        help: "Gap at which a pair's lower image drops to Below Average. A closer pair keeps both Above Average.",
      }),
      bucketKnob('averagePairGap', bucketing.setL2RAveragePairGap, {
        label: 'Average Pair Gap',
        ...factor,
        help: 'The gentler pair cut — above this gap but under the one above, the lower image is Average instead.',
      }),
    ],
  },
]
