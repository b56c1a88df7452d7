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

/**
 * Compares the gradients of the area with those of the same area blurred, in square cells. Gradients are multiplied by
 * those next to them instead of by themselves: edges go on in the next pixel, the noise of a dark party does not.
 */
export function measureCells(grey: Grey, area: Area, cellSize: number): Cell[] {
  const { data, width: stride } = grey
  const left = Math.max(0, Math.floor(area.left))
  const top = Math.max(0, Math.floor(area.top))
  const width = Math.min(grey.width, Math.ceil(area.left + area.width)) - left
  const height = Math.min(grey.height, Math.ceil(area.top + area.height)) - top
  if (width < 8 || height < 8) return []
  const columns = Math.max(1, Math.round(width / cellSize))
  const rows = Math.max(1, Math.round(height / cellSize))
  const detail = new Float64Array(columns * rows)
  const soft = new Float64Array(columns * rows)
  const counts = new Float64Array(columns * rows)
  const sums = new Int32Array(width)
  let above = new Int32Array(width)
  let blurred = new Int32Array(width)
  let isAboveSet = false
  for (let y = 2; y < height - 2; y++) {
    // Every other strip of rows tells as much in half the time.
    if (height > rows * 32 && ((y * rows * 4) / height) & 1) {
      isAboveSet = false
      continue
    }
    const start = (top + y) * stride + left
    blurRow(data, start, stride, sums, blurred)
    if (isAboveSet) {
      const row = Math.floor((y * rows) / height) * columns
      for (let column = 0; column < columns; column++) {
        const from = Math.max(3, Math.ceil((column * width) / columns))
        const to = Math.min(width - 2, Math.ceil(((column + 1) * width) / columns))
        let plain = 0
        let smooth = 0
        let down = data[start + from - 1]! - data[start + from - 1 - stride]!
        let softDown = blurred[from - 1]! - above[from - 1]!
        for (let x = from; x < to; x++) {
          const i = start + x
          const nextDown = data[i]! - data[i - stride]!
          plain += (data[i]! - data[i - 1]!) * (data[i - stride]! - data[i - stride - 1]!) + down * nextDown
          down = nextDown
          const nextSoftDown = blurred[x]! - above[x]!
          smooth += (blurred[x]! - blurred[x - 1]!) * (above[x]! - above[x - 1]!) + softDown * nextSoftDown
          softDown = nextSoftDown
        }
        detail[row + column]! += plain
        soft[row + column]! += smooth / 65_536
        counts[row + column]! += Math.max(0, to - from)
      }
    }
    const swap = above
    above = blurred
    blurred = swap
    isAboveSet = true
  }
  return Array.from(detail, (sum, i) => ({
    detail: counts[i] ? sum / counts[i] : 0,
    sharpness: sum > 0 ? Math.max(0, 1 - soft[i]! / sum) : 0,
    x: (left + (((i % columns) + 0.5) * width) / columns) / grey.width,
    y: (top + ((Math.floor(i / columns) + 0.5) * height) / rows) / grey.height,
  }))
}

/** Two passes of 1-2-1 in both directions are one of 1-4-6-4-1; the results are 256 times the grey values. */
function blurRow(data: Uint8Array, start: number, stride: number, sums: Int32Array, blurred: Int32Array) {
  const width = sums.length
  for (let x = 0, i = start; x < width; x++, i++) {
    sums[x] = data[i - 2 * stride]! + data[i + 2 * stride]! + 4 * (data[i - stride]! + data[i + stride]!) + 6 * data[i]!
  }
  for (let x = 2; x < width - 2; x++) {
    blurred[x] = sums[x - 2]! + sums[x + 2]! + 4 * (sums[x - 1]! + sums[x + 1]!) + 6 * sums[x]!
  }
}
