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
}
