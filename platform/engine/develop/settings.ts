export const HUES = ['red', 'orange', 'yellow', 'green', 'aqua', 'blue', 'purple', 'magenta'] as const
export type Hue = (typeof HUES)[number]

/**
 * How a photograph is developed, in the scales that editing programs write into side files: -100 to 100 where nothing else
 * is said, 0 or absent for no change. One record for what is shown, shipped and learned.
 */
export interface DevelopSettings {
  /** Away from the white balance that the camera chose: in mired, positive is warmer. */
  warmth: number
  /** The same from green to magenta. */
  tint: number
  /** Stops of light. */
  exposure: number
  contrast: number
  highlights: number
  shadows: number
  whites: number
  blacks: number
  saturation?: number
  vibrance?: number
  /** From dark to bright, both 0 to 255. */
  curve?: [number, number][]
  colours?: Partial<Record<Hue, { hue?: number; saturation?: number; luminance?: number }>>
  /** Present: black and white. How bright each colour becomes. */
  greyMix?: Partial<Record<Hue, number>>
  /** What else makes a look: what `FURTHER` names, as the editing program wrote it. */
  further?: Readonly<Record<string, unknown>>
}

/** By the names of the editing program. Pictures show the first three lines of them (`colour.ts`), side files hold all. */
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

/** Those of them that photographers correct, in amounts. */
export const ADJUSTED = ['Clarity2012', 'Texture', 'Dehaze', 'GrainAmount'] as const

/** Of a curve that the editing program wrote as one list of numbers. */
export const pointsOf = (values: unknown): [number, number][] =>
  Array.isArray(values)
    ? Array.from({ length: Math.floor(values.length / 2) }, (_, at) => [
        Number(values[2 * at]),
        Number(values[2 * at + 1]),
      ])
    : []
