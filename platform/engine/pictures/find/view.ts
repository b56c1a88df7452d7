import type { Pixels } from '../read/pixels.ts'

/** Maps a pixel of a patch to a pixel of the picture: x = a·i + b·j + c, y = d·i + e·j + f. */
export type Affine = [a: number, b: number, c: number, d: number, e: number, f: number]
export type Point = [x: number, y: number]

/** Shows a picture as it is displayed with a rotation, without turning its pixels. */
export class View {
  readonly picture: Pixels
  readonly rotation: number
  readonly width: number
  readonly height: number

  constructor(picture: Pixels, rotation: number) {
    const sideways = rotation === 6 || rotation === 8
    this.picture = picture
    this.rotation = rotation
    this.width = sideways ? picture.height : picture.width
    this.height = sideways ? picture.width : picture.height
  }

  /**
   * Returns `size` × `size` values of a square part, smoothed if it is made smaller: each v becomes (v − zero) / range.
   */
  patch(place: Affine, size: number, channels: 1 | 3, zero: number, range: number): Float32Array {
    const { data, width, height } = this.picture
    const [a, b, c, d, e, f] = this.toStored(place)
    const steps = Math.min(4, Math.max(1, Math.ceil(Math.hypot(a, d) / 2)))
    const share = 1 / (steps * steps)
    const offsets = Array.from({ length: steps }, (_, step) => (step + 0.5) / steps)
    const plane = size * size
    const values = new Float32Array(plane * channels)
    // The loop uses no arrays of colours: a photograph with a few people has a million of these pixels.
    for (let at = 0, row = 0; row < size; row++)
      for (let column = 0; column < size; column++, at++) {
        let red = 0
        let green = 0
        let blue = 0
        for (let below = 0; below < steps; below++)
          for (let beside = 0; beside < steps; beside++) {
            const u = column + offsets[beside]! - 0.5
            const v = row + offsets[below]! - 0.5
            const x = Math.min(width - 1.001, Math.max(0, a * u + b * v + c))
            const y = Math.min(height - 1.001, Math.max(0, d * u + e * v + f))
            const left = x | 0 // quicker than `Math.floor`
            const top = y | 0
            const right = x - left
            const down = y - top
            const i = (top * width + left) * 3
            const j = i + width * 3
            const i0 = (1 - right) * (1 - down)
            const i1 = right * (1 - down)
            const j0 = (1 - right) * down
            const j1 = right * down
            red += i0 * data[i]! + i1 * data[i + 3]! + j0 * data[j]! + j1 * data[j + 3]!
            green += i0 * data[i + 1]! + i1 * data[i + 4]! + j0 * data[j + 1]! + j1 * data[j + 4]!
            blue += i0 * data[i + 2]! + i1 * data[i + 5]! + j0 * data[j + 2]! + j1 * data[j + 5]!
          }
        if (channels === 1) {
          values[at] = ((0.299 * red + 0.587 * green + 0.114 * blue) * share - zero) / range
        } else {
          values[at] = (red * share - zero) / range
          values[at + plane] = (green * share - zero) / range
          values[at + 2 * plane] = (blue * share - zero) / range
        }
      }
    return values
  }

  private toStored([a, b, c, d, e, f]: Affine): Affine {
    const { width, height } = this.picture
    if (this.rotation === 3) return [-a, -b, width - 1 - c, -d, -e, height - 1 - f]
    if (this.rotation === 6) return [d, e, f, -a, -b, height - 1 - c]
    if (this.rotation === 8) return [-d, -e, width - 1 - f, a, b, c]
    return [a, b, c, d, e, f]
  }
}
