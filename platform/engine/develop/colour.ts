import { decodeSrgb, encodeSrgb, TINT_STEP, WARMTH_STEP } from '../pictures/find/lightSeen.ts'
import { type DevelopSettings, HUES, type Hue, pointsOf } from './settings.ts'

/** Red, green and blue from 0 to 1. */
export type Colour = [number, number, number]

/** Returns a function that develops a colour. Its colours are linear light, not yet encoded as sRGB. */
export function colourDeveloper(settings: DevelopSettings): (colour: Colour) => Colour {
  const tone = toneCurve(settings)
  const [red, green, blue] = lightening(settings).map(lighten =>
    once(value => decodeSrgb(tone(encodeSrgb(lighten(value))))),
  ) as [Change, Change, Change]
  const mix = settings.greyMix ? toGrey(settings.greyMix) : colouring(settings)
  const { further = {} } = settings
  const [grade, finish] = [grading(further), finishing(further)]
  return ([r, g, b]) => finish(fromLab(grade(mix(toLab([red(r), green(g), blue(b)])))))
}
type Change = (value: number) => number

/** Remembers results, because a table asks for the same few values again and again. */
function once(change: Change): Change {
  const known = new Map<number, number>()
  return value => {
    let changed = known.get(value)
    if (changed === undefined) known.set(value, (changed = change(value)))
    return changed
  }
}

// ---------------------------------------------------------------------------------------------- light

/** Applies exposure and white balance. White stays white and black stays black. */
function lightening({ exposure, warmth, tint }: DevelopSettings): Change[] {
  const green = Math.exp((-tint * TINT_STEP * 2) / 3)
  const others = Math.exp((tint * TINT_STEP) / 3)
  const red = others * Math.exp((warmth * WARMTH_STEP) / 2)
  const blue = others * Math.exp((-warmth * WARMTH_STEP) / 2)
  return [red, green, blue].map(part => {
    const gain = part * 2 ** exposure
    return value => (gain * value) / (1 + (gain - 1) * value)
  })
}

// ---------------------------------------------------------------------------------------------- tones

const STEPS = 512

/** Returns the tone curve for values encoded as sRGB. */
function toneCurve(settings: DevelopSettings): (value: number) => number {
  const { contrast, highlights, shadows, whites, blacks, curve = [] } = settings
  const drawn = drawnCurve(curve)
  const values = new Float32Array(STEPS + 2)
  let former = 0
  for (let step = 0; step <= STEPS; step++) {
    let value = step / STEPS
    value += (shadows / 100) * 0.13 * hill(value, 0, 0.65) + (highlights / 100) * 0.11 * hill(value, 0.4, 1)
    value += (blacks / 100) * 0.06 * hill(value, 0, 0.3) + (whites / 100) * 0.06 * hill(value, 0.65, 1)
    value -= ((contrast / 100) * 0.7 * Math.sin(2 * Math.PI * value)) / (2 * Math.PI)
    former = Math.max(former, Math.min(1, drawn(value))) // never darker than a darker input
    values[step] = former
  }
  values[STEPS + 1] = former
  return value => {
    const at = Math.max(0, Math.min(1, value)) * STEPS
    const step = Math.floor(at)
    return values[step]! + (at - step) * (values[step + 1]! - values[step]!)
  }
}

/** Rises from 0 at both ends to 1 in the middle. */
const hill = (value: number, from: number, to: number) =>
  value <= from || value >= to ? 0 : Math.sin((Math.PI * (value - from)) / (to - from)) ** 2

const drawnCurve = (points: readonly [number, number][]) => throughPoints(points.map(([x, y]) => [x / 255, y / 255]))

/** Applies the curves of single colours. They also tint black and white photographs. */
function finishing(further: NonNullable<DevelopSettings['further']>): (colour: Colour) => Colour {
  const curves = ['Red', 'Green', 'Blue'].map(colour => pointsOf(further[`ToneCurvePV2012${colour}`]))
  if (curves.flat().every(([x, y]) => x === y)) return colour => colour
  const changes = curves.map(drawnCurve)
  return colour => colour.map((value, at) => decodeSrgb(clamp(changes[at]!(encodeSrgb(value))))) as Colour
}

/** Returns a smooth curve through the points that never overshoots. Without points, nothing changes. */
function throughPoints(points: [number, number][]): (x: number) => number {
  if (points.length < 2) return x => x
  const slopes = points.slice(1).map(([x, y], at) => (y - points[at]![1]) / (x - points[at]![0]))
  const tangents = points.map((_, at) => {
    const [before, after] = [slopes[at - 1] ?? slopes[at]!, slopes[at] ?? slopes[at - 1]!]
    return before * after <= 0 ? 0 : (2 * before * after) / (before + after)
  })
  return x => {
    const after = points.findIndex(point => x < point[0])
    if (after === 0) return points[0]![1]
    if (after < 0) return points.at(-1)![1]
    const [[x0, y0], [x1, y1]] = [points[after - 1]!, points[after]!]
    const width = x1 - x0
    const t = (x - x0) / width
    return (
      (1 + 2 * t) * (1 - t) ** 2 * y0 +
      t * (1 - t) ** 2 * width * tangents[after - 1]! +
      t * t * (3 - 2 * t) * y1 +
      t * t * (t - 1) * width * tangents[after]!
    )
  }
}

// ---------------------------------------------------------------------------------------------- colours

/** The angle of each hue on the colour wheel, in degrees. */
const PLACES: Record<Hue, number> = {
  red: 28,
  orange: 58,
  yellow: 105,
  green: 142,
  aqua: 195,
  blue: 258,
  purple: 300,
  magenta: 340,
}

type Lab = Colour

function colouring({ saturation = 0, vibrance = 0, colours = {} }: DevelopSettings): (lab: Lab) => Lab {
  const part = (name: 'hue' | 'saturation' | 'luminance') =>
    byHue(Object.fromEntries(HUES.map(hue => [hue, colours[hue]?.[name] ?? 0])))
  const [turn, strengthen, brighten] = [part('hue'), part('saturation'), part('luminance')]
  return ([light, a, b]) => {
    const chroma = Math.hypot(a, b)
    const hue = degrees(a, b)
    const isFaint = 1 - Math.min(1, chroma / 0.22)
    const isSkin = Math.max(0, 1 - Math.abs(hue - 52) / 30)
    const factor =
      (1 + saturation / 100) * (1 + (vibrance / 100) * isFaint * (1 - 0.6 * isSkin)) * (1 + strengthen(hue) / 100)
    const strength = Math.min(1, chroma / 0.1)
    const angle = ((hue + turn(hue) * 0.3) * Math.PI) / 180
    const brighter = light * (1 + (brighten(hue) / 100) * 0.35 * strength)
    return [brighter, Math.cos(angle) * chroma * factor, Math.sin(angle) * chroma * factor]
  }
}

function toGrey(mix: NonNullable<DevelopSettings['greyMix']>): (lab: Lab) => Lab {
  const brighten = byHue(mix)
  return ([light, a, b]) => {
    const strength = Math.min(1, Math.hypot(a, b) / 0.16)
    return [light * (1 + (brighten(degrees(a, b)) / 100) * 0.5 * strength), 0, 0]
  }
}

/** Tints the dark, middle and bright parts with a colour each, and the whole picture with one more. */
function grading(further: NonNullable<DevelopSettings['further']>): (lab: Lab) => Lab {
  const number = (name: string) => Number(further[name]) || 0
  const middle = 0.5 - number('SplitToningBalance') / 400
  const brightness = (light: number) => clamp((light - middle) / 0.8 + 0.5)
  const shares = {
    SplitToningShadow: (light: number) => 1 - brightness(light),
    SplitToningHighlight: brightness,
    ColorGradeMidtone: (light: number) => hill(brightness(light), 0, 1),
    ColorGradeGlobal: () => 1,
  }
  const parts = Object.entries(shares).flatMap(([part, share]) => {
    const saturation = number(`${part}Saturation`) || number(`${part}Sat`)
    const [, a, b] = toLab(ofHue(number(`${part}Hue`)))
    const strength = (0.12 * saturation) / 100 / Math.hypot(a, b)
    return saturation ? [{ share, a: a * strength, b: b * strength }] : []
  })
  if (!parts.length) return lab => lab
  return ([light, a, b]) => {
    const sum = (of: 'a' | 'b') => parts.reduce((all, part) => all + part.share(light) * part[of], 0)
    return [light, a + sum('a'), b + sum('b')]
  }
}
/** Returns the strongest colour of a hue. On colour wheels, 0 is red and 120 is green. */
const ofHue = (hue: number): Colour =>
  [0, 240, 120].map(turn => decodeSrgb(clamp(Math.abs(((hue + turn) % 360) - 180) / 60 - 1))) as Colour

const degrees = (a: number, b: number) => ((Math.atan2(b, a) * 180) / Math.PI + 360) % 360

/** Returns a value for any angle. Between two named hues, it is a mix of both. */
function byHue(values: Partial<Record<Hue, number>>): (hue: number) => number {
  if (!Object.values(values).some(Boolean)) return () => 0
  const ofDegrees = Float32Array.from({ length: 361 }, (_, hue) => between(values, hue))
  return hue => ofDegrees[Math.round(hue)]!
}
function between(values: Partial<Record<Hue, number>>, hue: number): number {
  const next = Math.max(
    0,
    HUES.findIndex(name => hue < PLACES[name]),
  )
  const [one, other] = [HUES.at(next - 1)!, HUES[next]!]
  const part = ((hue - PLACES[one] + 360) % 360) / ((PLACES[other] - PLACES[one] + 360) % 360)
  const share = part * part * (3 - 2 * part)
  return (values[one] ?? 0) * (1 - share) + (values[other] ?? 0) * share
}

/** Converts to OKLab (by Björn Ottosson), in which equal steps look equal. */
function toLab([r, g, b]: Colour): Lab {
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b)
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b)
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b)
  return [
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ]
}

/** Converts from OKLab. Colours that no screen can show lose saturation, but keep their hue. */
function fromLab([light, a, b]: Lab): Colour {
  const colour = toRgb([light, a, b])
  if (isShown(colour)) return colour.map(clamp) as Colour
  let [inside, outside] = [0, 1]
  for (let step = 0; step < 8; step++) {
    const strength = (inside + outside) / 2
    if (isShown(toRgb([light, a * strength, b * strength]))) inside = strength
    else outside = strength
  }
  return toRgb([light, a * inside, b * inside]).map(clamp) as Colour
}
const isShown = (colour: Colour) => colour.every(value => value > -0.001 && value < 1.001)
export const clamp = (value: number) => Math.max(0, Math.min(1, value))

function toRgb([light, a, b]: Lab): Colour {
  const l = (light + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const m = (light - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const s = (light - 0.0894841775 * a - 1.291485548 * b) ** 3
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ]
}
