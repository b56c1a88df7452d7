import { statSync } from 'node:fs'
import sharp from 'sharp'
import { decodeSrgb, encodeSrgb } from '../pictures/find/lightSeen.ts'
import type { Colour } from './colour.ts'
import { profileOfJpeg, withProfile } from './jpeg.ts'
import { FINE, type Fineness, profileOf, recoloured, toLinearSrgbIfKnown } from './profile.ts'

const PROFILES_KEPT = 200
/** The number of steps of each colour, from none to full. */
const STEPS = 33

/**
 * Adapts pictures to a calibrated or wide-gamut screen. The browser does so only where it draws with a graphics card.
 * The change is in the picture's colour profile, like that of a style, so it is applied while the picture is decoded.
 */
export class ScreenColours {
  readonly #file: string
  #stamp = ''
  #fitting: Promise<Change | undefined> = Promise.resolve(undefined)
  #profiles = new Map<string, Buffer>()

  /** `file` is the screen's profile. While it does not exist, colours stay as they are. */
  constructor(file: string) {
    this.#file = file
  }

  async fit(jpeg: Uint8Array, fineness: Fineness = FINE): Promise<Uint8Array> {
    const change = await this.#change()
    if (!change) return jpeg
    const own = profileOfJpeg(jpeg)
    const key = `${fineness.nodes} ${own.toString('latin1')}`
    const profile = this.#profiles.get(key) ?? fitted(own, change, fineness)
    if (!profile) return jpeg
    this.#profiles.set(key, profile)
    if (this.#profiles.size > PROFILES_KEPT) this.#profiles.delete(this.#profiles.keys().next().value!)
    return withProfile(jpeg, profile)
  }

  /** Returns the current change. The file may be replaced at any time, when the window moves to another screen. */
  #change(): Promise<Change | undefined> {
    const found = statSync(this.#file, { throwIfNoEntry: false })
    const stamp = found?.size ? `${found.mtimeMs} ${found.size}` : ''
    if (stamp !== this.#stamp) {
      this.#stamp = stamp
      this.#profiles.clear()
      this.#fitting = stamp ? changeFor(this.#file) : Promise.resolve(undefined)
    }
    return this.#fitting
  }
}

/** Returns undefined for a profile that only the browser can read. The picture then stays as it is. */
function fitted(own: Buffer, change: Change, fineness: Fineness): Buffer | undefined {
  const styled = recoloured(own, change)
  const meaning = styled ? undefined : toLinearSrgbIfKnown(own)
  const onScreen = (light: Colour) => change(light.map(encodeSrgb) as Colour).map(decodeSrgb) as Colour
  return styled ?? (meaning && profileOf(colour => onScreen(meaning(colour)), fineness))
}

/** Converts sRGB values to those that show the same colour on the screen. */
type Change = (colour: Colour) => Colour

async function changeFor(profile: string): Promise<Change | undefined> {
  try {
    const values = Array.from({ length: STEPS ** 3 }, (_, at) => [
      Math.floor(at / STEPS ** 2),
      Math.floor(at / STEPS) % STEPS,
      at % STEPS,
    ])
    const colours = Uint8Array.from(values.flat(), step => Math.round((step * 255) / (STEPS - 1)))
    const table = await sharp(colours, { raw: { width: STEPS, height: STEPS ** 2, channels: 3 } })
      .withIccProfile(profile, { attach: false })
      .raw()
      .toBuffer()
    return colour => between(table, colour)
  } catch (error) {
    console.warn('The profile of the screen cannot be used:', error)
    return undefined
  }
}

/** Interpolates between the eight nearest steps. */
function between(table: Buffer, colour: Colour): Colour {
  const places = colour.map(value => Math.max(0, Math.min(1, value)) * (STEPS - 1))
  const lower = places.map(place => Math.min(STEPS - 2, Math.floor(place)))
  const result: Colour = [0, 0, 0]
  for (let corner = 0; corner < 8; corner++) {
    let [weight, at] = [1, 0]
    for (let channel = 0; channel < 3; channel++) {
      const isUpper = (corner >> channel) & 1
      const part = places[channel]! - lower[channel]!
      weight *= isUpper ? part : 1 - part
      at = at * STEPS + lower[channel]! + isUpper
    }
    if (weight)
      for (let channel = 0; channel < 3; channel++) result[channel]! += (weight * table[at * 3 + channel]!) / 255
  }
  return result
}
