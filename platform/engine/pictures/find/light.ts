import type { Box, FaceFindings } from '../types.ts'
import type { Grey } from './focus.ts'

/** The average light of well exposed photographs, and of the faces in them. */
const USUAL = 0.22
const USUAL_FACE = 0.27
/** How much light each grey value stands for. */
const LIGHT = Float32Array.from({ length: 256 }, (_, value) => (value / 255) ** 2.2)
const BURNT_OUT = 250
/** Burnt-out skin had more light than the picture can show, so it counts as much brighter. A sky may be burnt out. */
const LIGHT_OF_FACE = LIGHT.map((light, value) => (value < BURNT_OUT ? light : 4))

/** Returns how bright the main faces are, or else the whole picture, in stops above the usual. */
export function lightOf(grey: Grey, faces: Pick<FaceFindings, 'main' | keyof Box>[]): number {
  const main = faces.filter(face => face.main > 0)
  const total = main.reduce((sum, face) => sum + face.main, 0)
  const light = main.length
    ? main.reduce((sum, face) => sum + (face.main / total) * meanOf(grey, face, LIGHT_OF_FACE), 0) / USUAL_FACE
    : meanOf(grey, { left: 0, top: 0, right: 1, bottom: 1 }, LIGHT) / USUAL
  return Number(Math.log2(Math.max(light, 0.002)).toFixed(2))
}

/**
 * Returns how many different tones the picture shows, in bits. A badly exposed photograph shows fewer than others of
 * the same scene, even of snow, white dresses and desks, which are bright by nature. Burnt-out pixels do not count.
 */
export function tonesOf({ data, width, height }: Grey): number {
  const counts = new Uint32Array(256)
  let total = 0
  for (let y = 0; y < height; y += 4)
    for (let x = 0; x < width; x += 4) {
      counts[data[y * width + x]!]!++
      total++
    }
  const shown = counts.subarray(0, BURNT_OUT)
  const bits = shown.reduce((sum, count) => (count ? sum - (count / total) * Math.log2(count / total) : sum), 0)
  return Number(bits.toFixed(2))
}

/** Returns the mean light of an area. Every fourth pixel of every fourth row is enough. */
function meanOf({ data, width, height }: Grey, { left, top, right, bottom }: Box, table: Float32Array): number {
  let [sum, count] = [0, 0]
  for (let y = Math.floor(top * height); y < bottom * height; y += 4)
    for (let x = Math.floor(left * width); x < right * width; x += 4) {
      sum += table[data[y * width + x]!]!
      count++
    }
  return sum / Math.max(1, count)
}
