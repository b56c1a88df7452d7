/** Luminance of a picture, a byte a pixel. */
export interface Grey {
  data: Uint8Array
  width: number
  height: number
}
export interface Area {
  left: number
  top: number
  width: number
  height: number
}
export interface Cell {
  /** Mean squared gradient: how much there is to see. */
  detail: number
  /** The share of it that a slight blur takes away: high in sharp pictures only. */
  sharpness: number
  x: number
  y: number
}

/** Cells with less than this are skies and walls. */
const ENOUGH_DETAIL = 20

/** 0..1; null where there is no texture to judge by. */
export function focusOf(cells: Cell[]): number | null {
  const judged = cells.filter(cell => cell.detail > ENOUGH_DETAIL).map(cell => cell.sharpness)
  if (!judged.length) return null
  return judged.sort((a, b) => a - b)[Math.min(judged.length - 1, Math.floor(judged.length * 0.9))]!
}

export const clearestCell = (cells: Cell[]): Cell | undefined =>
  cells.reduce<Cell | undefined>((best, cell) => (best && best.detail >= cell.detail ? best : cell), undefined)

/** Compares the gradients of the area with those of the same area blurred, in square cells. */
export function measureCells(grey: Grey, area: Area, cellSize: number): Cell[] {
  const { data, width: stride } = grey
  const left = Math.max(0, Math.floor(area.left))
  const top = Math.max(0, Math.floor(area.top))
  const width = Math.min(grey.width, Math.ceil(area.left + area.width)) - left
  const height = Math.min(grey.height, Math.ceil(area.top + area.height)) - top
  if (width < 8 || height < 8) return []
  const columns = Math.max(1, Math.round(width / cellSize))
  const rows = Math.max(1, Math.round(height / cellSize))
  const sharp = new Float64Array(columns * rows)
  const soft = new Float64Array(columns * rows)
  const counts = new Float64Array(columns * rows)
  const sums = new Int32Array(width)
  let above = new Int32Array(width)
  let blurred = new Int32Array(width)
  // Two passes of 1-2-1 are one of 1-4-6-4-1; blurred values are 256 times the grey ones.
  for (let y = 2; y < height - 2; y++) {
    const at = (top + y) * stride + left
    for (let x = 0; x < width; x++) {
      const i = at + x
      sums[x] =
        data[i - 2 * stride]! + data[i + 2 * stride]! + 4 * (data[i - stride]! + data[i + stride]!) + 6 * data[i]!
    }
    for (let x = 2; x < width - 2; x++) {
      blurred[x] = sums[x - 2]! + sums[x + 2]! + 4 * (sums[x - 1]! + sums[x + 1]!) + 6 * sums[x]!
    }
    if (y > 2) {
      const row = Math.floor((y * rows) / height) * columns
      for (let column = 0; column < columns; column++) {
        const from = Math.max(3, Math.ceil((column * width) / columns))
        const to = Math.min(width - 2, Math.ceil(((column + 1) * width) / columns))
        let plain = 0
        let smooth = 0
        for (let x = from; x < to; x++) {
          const i = at + x
          const dx = data[i]! - data[i - 1]!
          const dy = data[i]! - data[i - stride]!
          plain += dx * dx + dy * dy
          const bx = (blurred[x]! - blurred[x - 1]!) / 256
          const by = (blurred[x]! - above[x]!) / 256
          smooth += bx * bx + by * by
        }
        sharp[row + column]! += plain
        soft[row + column]! += smooth
        counts[row + column]! += Math.max(0, to - from)
      }
    }
    const swap = above
    above = blurred
    blurred = swap
  }
  return Array.from(sharp, (sum, i) => ({
    detail: counts[i] ? sum / counts[i] : 0,
    sharpness: sum ? 1 - soft[i]! / sum : 0,
    x: (left + (((i % columns) + 0.5) * width) / columns) / grey.width,
    y: (top + ((Math.floor(i / columns) + 0.5) * height) / rows) / grey.height,
  }))
}
