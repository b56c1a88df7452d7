import sharp from 'sharp'

/** What a photograph shows of its light. 0 is as in most photographs. A style fits its settings to it. */
interface Light {
  /** How bright it is, in stops. */
  brightness: number
  /** The difference between the dark and the bright parts, in stops. */
  contrast: number
  /** The colour of what should be grey, in mired. Positive is too warm. */
  warmth: number
  /** The same, from green to magenta. */
  tint: number
}

/**
 * Further measures, for styles that were learned. `stops25` is the light, in stops, below which 25 % of the picture
 * lies. `burnt` and `black` are shares of the picture. Colours are those of all pixels or of the brightest.
 */
type Measure =
  | 'stops5'
  | 'stops25'
  | 'stops50'
  | 'stops75'
  | 'stops95'
  | 'burnt'
  | 'black'
  | 'colourfulness'
  | 'redness'
  | 'greenness'
  | 'brightRedness'
  | 'brightGreenness'
  /** Warmth and tint of what is bright and nearly grey, or else 0: skin, leaves and walls have their own colours. */
  | 'cast'
  | 'castTint'
  /**
   * How it was taken, in doublings: of the ISO value, the exposure time and the aperture, and of the red over blue that
   * the camera gave to white.
   */
  | 'sensitivity'
  | 'duration'
  | 'opening'
  | 'balance'
export type Seen = Light & { [Name in Measure]?: number }

/** Returns how a photograph was taken, as far as its file tells. */
export function exposureOf(
  shot: { iso?: unknown; shutter_speed?: unknown; aperture?: unknown },
  balance?: readonly [red: number, blue: number],
): Partial<Seen> {
  const doublings = (value: unknown) => (Number(value) > 0 ? Math.log2(Number(value)) : undefined)
  const opening = doublings(shot.aperture)
  return {
    sensitivity: doublings(shot.iso),
    duration: doublings(shot.shutter_speed),
    opening: opening && -2 * opening,
    balance: balance && doublings(balance[0] / balance[1]),
  }
}

const USUAL = { brightness: Math.log2(0.17), contrast: 4.6 }
const SIZE = 48

/**
 * How much redder light becomes, compared with blue, by each mired, and how much greener, compared with both, by each
 * step of tint.
 */
export const WARMTH_STEP = 0.0096
export const TINT_STEP = 0.004

const LINEAR = Float32Array.from({ length: 256 }, (_, value) => decodeSrgb(value / 255))
export function decodeSrgb(value: number): number {
  return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
}
export function encodeSrgb(value: number): number {
  return value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055
}

/** Measures the light of a photograph in any picture of it: a thumbnail is enough. */
export async function lightOf(jpeg: Uint8Array): Promise<Seen> {
  const pixels = await sharp(jpeg, { failOn: 'none', ignoreIcc: true })
    .resize(SIZE, SIZE, { fit: 'fill' })
    .removeAlpha()
    .toColourspace('srgb')
    .raw()
    .toBuffer()
  return measure(pixels)
}

function measure(pixels: Uint8Array): Seen {
  const count = pixels.length / 3
  const stops = new Float32Array(count)
  const greys: Tinge[] = []
  const colours: Tinge[] = []
  let [weights, brightness] = [0, 0]
  let [burnt, black, colourfulness] = [0, 0, 0]
  for (let pixel = 0; pixel < count; pixel++) {
    const [r, g, b] = [0, 1, 2].map(channel => LINEAR[pixels[pixel * 3 + channel]!]! + 0.0005) as [
      number,
      number,
      number,
    ]
    const light = 0.2126 * r + 0.7152 * g + 0.0722 * b
    stops[pixel] = Math.log2(light)
    const [x, y] = [((pixel % SIZE) + 0.5) / SIZE - 0.5, (Math.floor(pixel / SIZE) + 0.5) / SIZE - 0.5]
    const inMiddle = Math.exp(-5 * (x * x + y * y)) // what the photograph is about
    weights += inMiddle
    brightness += inMiddle * light ** 0.5
    const isClear = light > 0.01 && light < 0.9 // neither noise nor burnt out
    const colour = { red: Math.log(r / b), green: Math.log((g * g) / (r * b)) / 2, weight: light ** 0.5 }
    colours.push(colour)
    if (isClear) greys.push(colour)
    if (Math.max(r, g, b) > 0.95) burnt++
    if (light < 0.004) black++
    colourfulness += (Math.max(r, g, b) - Math.min(r, g, b)) / Math.max(r, g, b)
  }
  const all = meanOf(colours)
  stops.sort()
  const at = (share: number) => stops[Math.floor(share * (count - 1))]!
  const bright = 2 ** (at(0.9) / 2)
  const brightest = meanOf(colours.filter(({ weight }) => weight >= bright))
  const { red, green } = tingeOf(greys, [1.1, 0.8, 0.55])
  const cast = tingeOf(
    greys.map(colour => ({ ...colour, weight: colour.weight ** 4 })), // what is bright is seldom coloured
    [0.8, 0.55, 0.35],
  )
  return {
    brightness: 2 * Math.log2(brightness / weights) - USUAL.brightness,
    contrast: at(0.95) - at(0.05) - USUAL.contrast,
    warmth: red / WARMTH_STEP,
    tint: -green / TINT_STEP,
    stops5: at(0.05),
    stops25: at(0.25),
    stops50: at(0.5),
    stops75: at(0.75),
    stops95: at(0.95),
    burnt: burnt / count,
    black: black / count,
    colourfulness: colourfulness / count,
    redness: all.red,
    greenness: all.green,
    brightRedness: brightest.red,
    brightGreenness: brightest.green,
    cast: cast.red / WARMTH_STEP,
    castTint: -cast.green / TINT_STEP,
  }
}
const meanOf = (colours: readonly Tinge[]) => ({
  red: colours.reduce((sum, { red }) => sum + red, 0) / (colours.length || 1),
  green: colours.reduce((sum, { green }) => sum + green, 0) / (colours.length || 1),
})

interface Tinge {
  red: number
  green: number
  weight: number
}

/**
 * Returns the colour of the light. Things have strong and different colours, while that of the light is faint and lies
 * over everything. `widths` says how faint.
 */
function tingeOf(colours: readonly Tinge[], widths: readonly number[]): Omit<Tinge, 'weight'> {
  let found = { red: 0, green: 0 }
  for (const width of widths) {
    let [all, red, green] = [NO_TINGE * colours.length, 0, 0] // if nothing is grey, the colours may be intended
    for (const colour of colours) {
      const [apart, aside] = [(colour.red - found.red) / width, (colour.green - found.green) / (width / 2)]
      const weight = colour.weight * Math.exp(-apart * apart - aside * aside)
      all += weight
      red += weight * colour.red
      green += weight * colour.green
    }
    found = { red: red / (all || 1), green: green / (all || 1) }
  }
  return found
}
const NO_TINGE = 0.03
