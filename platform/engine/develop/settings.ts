export const HUES = ['red', 'orange', 'yellow', 'green', 'aqua', 'blue', 'purple', 'magenta'] as const
export type Hue = (typeof HUES)[number]

/**
 * How a photograph is developed, in the scales that editing programs write into side files. These are -100 to 100
 * unless noted otherwise, and 0 or missing for no change. The same record is used for showing, handing over and
 * learning.
 */
export interface DevelopSettings {
  /** The difference to the camera's white balance in mired. Positive is warmer. */
  warmth: number
  /** The same from green to magenta. */
  tint: number
  /** In stops. */
  exposure: number
  contrast: number
  highlights: number
  shadows: number
  whites: number
  blacks: number
  saturation?: number
  vibrance?: number
  /** Points from dark to bright. Both values are 0 to 255. */
  curve?: [number, number][]
  colours?: Partial<Record<Hue, { hue?: number; saturation?: number; luminance?: number }>>
  /** The brightness of each colour in black and white. Missing for colour photographs. */
  greyMix?: Partial<Record<Hue, number>>
  /** Other settings that make a look: those in `FURTHER`, as the editing program wrote them. */
  further?: Readonly<Record<string, unknown>>
}

/**
 * Names of settings in the editing program. Pictures show those in the first three lines (`colour.ts`), and side files
 * contain all of them.
 */
export const FURTHER = `
  ToneCurveName2012 ToneCurvePV2012Red ToneCurvePV2012Green ToneCurvePV2012Blue
  SplitToningShadowHue SplitToningShadowSaturation SplitToningHighlightHue SplitToningHighlightSaturation
  SplitToningBalance ColorGradeMidtoneHue ColorGradeMidtoneSat ColorGradeGlobalHue ColorGradeGlobalSat
  ColorGradeShadowLum ColorGradeMidtoneLum ColorGradeHighlightLum ColorGradeGlobalLum ColorGradeBlending
  Clarity2012 Texture Dehaze CameraProfile Look
  ParametricShadows ParametricDarks ParametricLights ParametricHighlights
  ParametricShadowSplit ParametricMidtoneSplit ParametricHighlightSplit
  ShadowTint RedHue RedSaturation GreenHue GreenSaturation BlueHue BlueSaturation
  GrainAmount GrainSize GrainFrequency
  PostCropVignetteAmount PostCropVignetteMidpoint PostCropVignetteFeather PostCropVignetteRoundness
  PostCropVignetteStyle PostCropVignetteHighlightContrast
  LensProfileEnable AutoLateralCA
  Sharpness SharpenRadius SharpenDetail SharpenEdgeMasking
  LuminanceSmoothing LuminanceNoiseReductionDetail LuminanceNoiseReductionContrast
  ColorNoiseReduction ColorNoiseReductionDetail ColorNoiseReductionSmoothness`
  .trim()
  .split(/\s+/)

/** The amounts among them that photographers correct. */
export const ADJUSTED = ['Clarity2012', 'Texture', 'Dehaze', 'GrainAmount'] as const

/** Converts a curve that the editing program wrote as one list of numbers. */
export const pointsOf = (values: unknown): [number, number][] =>
  Array.isArray(values)
    ? Array.from({ length: Math.floor(values.length / 2) }, (_, at) => [
        Number(values[2 * at]),
        Number(values[2 * at + 1]),
      ])
    : []
