import { type DevelopSettings, HUES, pointsOf } from '../develop/settings.ts'
import type { WhiteBalance } from '../develop/whiteBalance.ts'
import type { PropertyName } from './xmp.ts'

/** Camera Raw properties with their values. A curve is a list of texts, and a profile has properties of its own. */
export type CameraRaw = { readonly [Name in PropertyName]?: CameraRawValue }
export type CameraRawValue = string | readonly string[] | Languages | CameraRaw
/** The text in each language, keyed by language. */
type Languages = ReadonlyMap<string, string>

/** Returns the settings as Camera Raw properties. Without a known white balance, the photograph keeps the camera's. */
export function cameraRawOf(settings: DevelopSettings, white: WhiteBalance | undefined): CameraRaw {
  const { contrast, highlights, shadows, whites, blacks, saturation = 0, vibrance = 0, curve, greyMix } = settings
  return {
    ...(asWritten(settings.further ?? {}) as CameraRaw),
    ...(settings.further?.LensProfileEnable ? { 'crs:LensProfileSetup': 'LensDefaults' } : {}), // each lens has its own
    'crs:Version': '15.0',
    'crs:ProcessVersion': '11.0',
    ...(white
      ? {
          'crs:WhiteBalance': 'Custom',
          'crs:Temperature': String(white.kelvin),
          'crs:Tint': signed(white.tint),
        }
      : { 'crs:WhiteBalance': 'As Shot' }),
    'crs:Exposure2012': signed(settings.exposure, 2),
    'crs:Contrast2012': signed(contrast),
    'crs:Highlights2012': signed(highlights),
    'crs:Shadows2012': signed(shadows),
    'crs:Whites2012': signed(whites),
    'crs:Blacks2012': signed(blacks),
    'crs:Saturation': signed(saturation),
    'crs:Vibrance': signed(vibrance),
    'crs:ConvertToGrayscale': greyMix ? 'True' : 'False',
    ...(greyMix ? greys(greyMix) : colours(settings.colours ?? {})),
    ...(curve?.length && { 'crs:ToneCurveName2012': 'Custom', 'crs:ToneCurvePV2012': drawn(curve) }),
    'crs:HasSettings': 'True',
    'crs:AlreadyApplied': 'False',
  }
}

const drawn = (curve: readonly [number, number][]) =>
  curve.map(([dark, bright]) => `${Math.round(dark)}, ${Math.round(bright)}`)

/** Converts a value from the form in which catalogs store it. */
function asWritten(value: unknown): CameraRawValue {
  if (Array.isArray(value)) return value.every(Number.isFinite) ? drawn(pointsOf(value)) : value.map(String)
  if (typeof value === 'boolean') return value ? 'True' : 'False'
  if (typeof value !== 'object') return String(value)
  const parts = Object.entries(value ?? {}).filter(([, part]) => !isEmpty(part))
  if (parts.every(([name]) => LANGUAGE.test(name))) return new Map(parts.map(([name, part]) => [name, String(part)]))
  const named = parts.filter(([name]) => /^[A-Z]\w*$/.test(name))
  return Object.fromEntries(named.map(([name, part]) => [`crs:${name}`, asWritten(part)]))
}
const LANGUAGE = /^(x-default|[a-z]{2,3}(-\w+)*)$/
const isEmpty = (value: unknown) => typeof value === 'object' && !Object.keys(value ?? {}).length

const signed = (value: number, digits = 0) => {
  const text = value.toFixed(digits)
  return Number(text) > 0 ? `+${text}` : Number(text) === 0 ? (0).toFixed(digits) : text
}

function greys(mix: NonNullable<DevelopSettings['greyMix']>): CameraRaw {
  return Object.fromEntries(HUES.map(hue => [`crs:GrayMixer${capital(hue)}`, signed(mix[hue] ?? 0)]))
}
function colours(given: NonNullable<DevelopSettings['colours']>): CameraRaw {
  return Object.fromEntries(
    Object.entries(given).flatMap(([hue, change]) =>
      Object.entries(change).map(([what, value]) => [`crs:${capital(what)}Adjustment${capital(hue)}`, signed(value)]),
    ),
  )
}
const capital = (word: string) => word[0]!.toUpperCase() + word.slice(1)
