/** Luminance of a picture, one byte per pixel. */
export interface Grey {
  data: Uint8Array
  width: number
  height: number
}
interface Area {
  left: number
  top: number
  width: number
  height: number
}
interface Texture {
  /** Mean squared gradient: how much there is to see. */
  detail: number
  /** The share of it that a slight blur takes away: high in sharp pictures only. */
  sharpness: number
}
interface Cell extends Texture {
  /** The texture across, down and along both diagonals. */
  directions: Texture[]
  x: number
  y: number
}

/** Cells with less than this are skies and walls. */
const ENOUGH_DETAIL = 20
/** If no cell has enough detail, the picture is out of focus, and the cells with more than this tell how far. */
const ANY_DETAIL = 2
/** How much sharper a picture may be in one direction than in another before it counts as shaken. */
const UNEVEN = 1.5

/** Returns how sharp the cells are, in 0..1, or null if they have no texture to judge by. */
export function focusOf(cells: Cell[]): number | null {
  const enough = cells.some(({ detail }) => detail > ENOUGH_DETAIL) ? ENOUGH_DETAIL : ANY_DETAIL
  const judged = cells.filter(({ detail }) => detail > enough)
  if (!judged.length) return null
  // In shaken pictures, edges along the movement stay sharp: the other directions tell. A strong movement leaves no
  // other edges.
  const directions = [0, 1, 2, 3].flatMap(at => {
    const clear = cells.map(cell => cell.directions[at]!).filter(({ detail }) => detail > enough / 2)
    const left = judged.map(cell => cell.directions[at]!)
    return [
      clear.length ? sharpest(clear) : 1,
      sharpest(left.map(texture => (texture.detail > ANY_DETAIL ? texture : { sharpness: 0 }))),
    ]
  })
  return Math.min(sharpest(judged), UNEVEN * Math.min(...directions))
}

function sharpest(textures: Pick<Texture, 'sharpness'>[]): number {
  const sorted = textures.map(({ sharpness }) => sharpness).sort((a, b) => a - b)
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * 0.9))]!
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
  const detail = Array.from({ length: 4 }, () => new Float64Array(columns * rows))
  const soft = Array.from({ length: 4 }, () => new Float64Array(columns * rows))
  const counts = new Float64Array(columns * rows)
  const sums = new Int32Array(width)
  // Products of blurred values take more than 32 bits: floating point from the start saves converting them.
  const emptyRow = () => ({ plain: new Float64Array(width), blurred: new Float64Array(width) })
  let above = emptyRow()
  let row = emptyRow()
  let isAboveSet = false
  for (let y = 2; y < height - 2; y++) {
    // Every other strip of rows tells as much in half the time.
    if (height > rows * 32 && ((y * rows * 4) / height) & 1) {
      isAboveSet = false
      continue
    }
    const start = (top + y) * stride + left
    row.plain.set(data.subarray(start, start + width))
    blurRow(data, start, stride, sums, row.blurred)
    if (isAboveSet) {
      const first = Math.floor((y * rows) / height) * columns
      for (let column = 0; column < columns; column++) {
        const from = Math.max(3, Math.ceil((column * width) / columns))
        const to = Math.min(width - 2, Math.ceil(((column + 1) * width) / columns))
        addGradients(detail, first + column, row.plain, above.plain, from, to)
        addGradients(soft, first + column, row.blurred, above.blurred, from, to)
        counts[first + column]! += Math.max(0, to - from)
      }
    }
    const free = above
    above = row
    row = free
    isAboveSet = true
  }
  const textureOf = (sum: number, softSum: number, count: number): Texture => ({
    detail: count ? sum / count : 0,
    sharpness: sum > 0 ? Math.max(0, 1 - softSum / 65_536 / sum) : 0,
  })
  return Array.from(counts, (count, i) => ({
    ...textureOf(detail[0]![i]! + detail[1]![i]!, soft[0]![i]! + soft[1]![i]!, count),
    directions: detail.map((sums, at) => textureOf(sums[i]!, soft[at]![i]!, count)),
    x: (left + (((i % columns) + 0.5) * width) / columns) / grey.width,
    y: (top + ((Math.floor(i / columns) + 0.5) * height) / rows) / grey.height,
  }))
}

/** Adds the gradients between a part of a row and the row above it to the sums of a cell. */
function addGradients(
  sums: Float64Array[],
  cell: number,
  row: Float64Array,
  above: Float64Array,
  from: number,
  to: number,
) {
  let [across, down, falling, rising] = [0, 0, 0, 0]
  let left = row[from - 1]!
  let leftAbove = above[from - 1]!
  let lastDown = left - leftAbove
  let lastFalling = left - above[from - 2]!
  let lastRising = row[from - 2]! - leftAbove
  for (let x = from; x < to; x++) {
    const here = row[x]!
    const hereAbove = above[x]!
    across += (here - left) * (hereAbove - leftAbove)
    down += lastDown * (lastDown = here - hereAbove)
    falling += lastFalling * (lastFalling = here - leftAbove)
    rising += lastRising * (lastRising = left - hereAbove)
    left = here
    leftAbove = hereAbove
  }
  sums[0]![cell]! += across
  sums[1]![cell]! += down
  sums[2]![cell]! += falling
  sums[3]![cell]! += rising
}

/** Blurs a row with the weights 1-4-6-4-1 in both directions. The results are 256 times the grey values. */
function blurRow(data: Uint8Array, start: number, stride: number, sums: Int32Array, blurred: Float64Array) {
  const width = sums.length
  for (let x = 0, i = start; x < width; x++, i++) {
    sums[x] = data[i - 2 * stride]! + data[i + 2 * stride]! + 4 * (data[i - stride]! + data[i + stride]!) + 6 * data[i]!
  }
  for (let x = 2; x < width - 2; x++) {
    blurred[x] = sums[x - 2]! + sums[x + 2]! + 4 * (sums[x - 1]! + sums[x + 1]!) + 6 * sums[x]!
  }
}
