import type { Box, FaceFindings } from '../types.ts'
import type { Grey } from './focus.ts'

/** What well exposed photographs have on average. */
const USUAL = 0.22
/** How much light each grey value stands for. */
const LIGHT = Float32Array.from({ length: 256 }, (_, value) => (value / 255) ** 2.2)

/** How bright the main faces are, or else the whole picture, in stops above what is usual. */
export function lightOf(grey: Grey, faces: Pick<FaceFindings, 'main' | keyof Box>[]): number {
  const main = faces.filter(face => face.main > 0)
  const total = main.reduce((sum, face) => sum + face.main, 0)
  const light = main.length
    ? main.reduce((sum, face) => sum + (face.main / total) * meanOf(grey, face), 0)
    : meanOf(grey, { left: 0, top: 0, right: 1, bottom: 1 })
  return Number(Math.log2(Math.max(light, 0.0005) / USUAL).toFixed(2))
}

/** Every fourth pixel of every fourth row tells enough. */
function meanOf({ data, width, height }: Grey, { left, top, right, bottom }: Box): number {
  let [sum, count] = [0, 0]
  for (let y = Math.floor(top * height); y < bottom * height; y += 4)
    for (let x = Math.floor(left * width); x < right * width; x += 4) {
      sum += LIGHT[data[y * width + x]!]!
      count++
    }
  return sum / Math.max(1, count)
}
