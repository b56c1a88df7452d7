/*
 * Builds the list of built-in styles, each a pair of a style record and the model with its
 * settings. An entry of the list of looks names just what differs from the plain settings, and all
 * share the same reactions to light. The id and the dates come from the position in that list, so
 * its order is part of the data: moving an entry would give it the id of another style.
 */
import { DEFAULT_STYLE_NAMES, type EngineStyle } from '../contract.ts'
import type { DevelopSettings } from './settings.ts'
import type { StyleModel } from './style.ts'

/**
 * Dark and bright photographs of a scene end up nearly alike, and so do yellow ones, but an evening still looks like an
 * evening.
 */
const follows: StyleModel['follows'] = {
  exposure: { brightness: -0.6 },
  warmth: { cast: -0.6 },
  tint: { castTint: -0.6 },
  highlights: { contrast: -7 },
  shadows: { contrast: 6 },
}
/**
 * The base under each look. The tone curve and the white balance read these values without a
 * default, so a missing one would turn the result into NaN. Saturation, vibrance and the colours
 * have defaults there and can be left out.
 */
const plain: DevelopSettings = {
  warmth: 0,
  tint: 0,
  exposure: 0,
  contrast: 0,
  highlights: 0,
  shadows: 0,
  whites: 0,
  blacks: 0,
}

/** Never change the id of a style that has been released. */
const ids = [1, 3, 4, 5, 2, 6].map(number => `5d0c1f9e-7a52-4f4e-9d55-0f2a6c0b7e0${number}`)

/**
 * A greyMix makes a look black and white: colourDeveloper then uses it instead of saturation,
 * vibrance and colours. Curve points count from 0 to 255, so [0, 24] lifts black to 24 / 255,
 * about 0.09. A new look belongs at the end and needs its own number in the ids, which are matched
 * by position: the fifth look has the id that ends in 2.
 */
const looks: [name: string, settings: Partial<DevelopSettings>][] = [
  [
    DEFAULT_STYLE_NAMES.colour,
    {
      exposure: 0.15,
      contrast: 12,
      highlights: -18,
      shadows: 14,
      whites: 8,
      blacks: -6,
      vibrance: 12,
      colours: { green: { saturation: -12 }, blue: { saturation: -6 } },
    },
  ],
  [
    'Orvelle Airy',
    {
      exposure: 0.6,
      warmth: 5,
      contrast: -8,
      highlights: -12,
      shadows: 44,
      whites: 10,
      blacks: 14,
      saturation: -4,
      colours: {
        orange: { luminance: 10 },
        yellow: { hue: -10, saturation: -20, luminance: 10 },
        green: { hue: 14, saturation: -38, luminance: 16 },
        aqua: { saturation: -20 },
        blue: { saturation: -20, luminance: 12 },
      },
    },
  ],
  [
    'Orvelle Golden',
    {
      exposure: 0.1,
      warmth: 40,
      tint: 4,
      contrast: 16,
      highlights: -22,
      shadows: 8,
      blacks: -4,
      vibrance: 18,
      colours: {
        yellow: { hue: -22, saturation: -8 },
        green: { hue: -34, saturation: -30, luminance: -8 },
        blue: { hue: -10, saturation: -24 },
      },
    },
  ],
  [
    'Orvelle Matte',
    {
      exposure: 0.05,
      warmth: 6,
      contrast: 10,
      highlights: -24,
      shadows: 6,
      saturation: -20,
      curve: [
        [0, 24],
        [48, 54],
        [128, 132],
        [208, 212],
        [255, 250],
      ],
      colours: {
        orange: { saturation: 6, luminance: 4 },
        green: { hue: 12, saturation: -32, luminance: -12 },
        blue: { hue: -14, saturation: -20, luminance: -8 },
      },
    },
  ],
  [
    DEFAULT_STYLE_NAMES.bw,
    {
      exposure: 0.1,
      contrast: 20,
      highlights: -14,
      shadows: 10,
      whites: 8,
      blacks: -8,
      greyMix: { red: 14, orange: 18, yellow: 10, green: -10, aqua: -14, blue: -22 },
    },
  ],
  [
    'Orvelle Noir',
    {
      exposure: -0.1,
      contrast: 46,
      highlights: 4,
      shadows: -14,
      whites: 16,
      blacks: -26,
      greyMix: { red: 20, orange: 26, yellow: 4, green: -28, aqua: -36, blue: -46, purple: -20 },
    },
  ],
]

/** The styles that come with the program. */
export const makersStyles = looks.map(([name, settings], at) => ({
  style: builtIn(name, at, settings.greyMix ? 'bw' : 'colour'),
  model: { settings: { ...plain, ...settings }, follows } satisfies StyleModel,
}))

/**
 * Besides the id, name, type and dates, all fields are the same for each style.
 */
function builtIn(name: string, at: number, preset_type: EngineStyle['preset_type']): EngineStyle {
  // The day follows the position, so sorting by creation keeps the order of the list. The fixed 0
  // before the digit makes this valid for up to nine looks.
  const since = `2025-01-0${at + 1}T00:00:00.000Z`
  return {
    id: ids[at]!,
    name,
    preset_type,
    author: 'Orvelle',
    allow_corrections: false,
    status: 'Complete',
    image_count: 0,
    created_at: since,
    updated_at: since,
    model_id: null,
    bundled: true,
    model_downloaded: true,
    correction_count: 0,
    revision: 1,
  }
}
