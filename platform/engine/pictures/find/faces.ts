import sharp from 'sharp'
import type { Pixels } from '../read/pixels.ts'
import { turnBack, turnBox } from '../turn.ts'
import type { Box } from '../types.ts'
import { runModel } from './models.ts'

export interface Face extends Box {
  /** Probability for each eye that it is closed. */
  closed: [number, number]
  /** Width of the larger eye's patch in pixels: under 20 its state is a guess. */
  eyeWidth: number
  /** Length of the raw descriptor: short ones come from blurred, turned and wrongly found faces. */
  clarity: number
  /** 512 values of length 1. */
  descriptor: Float32Array
}

/** Finds the faces of a preview. Boxes are in 0..1 of the stored picture; it is looked at as displayed. */
export async function findFaces(picture: Pixels, rotation: number): Promise<Face[]> {
  const view = new View(picture, rotation)
  const faces: Face[] = []
  for (const box of await detect(picture, view)) faces.push(await describe(view, box))
  return faces
}

/** Patch pixel to picture pixel: x = a·i + b·j + c, y = d·i + e·j + f. */
type Affine = [a: number, b: number, c: number, d: number, e: number, f: number]
type Point = [x: number, y: number]
type Edges = [left: number, top: number, right: number, bottom: number]

/** The picture as displayed, without turning its pixels. */
class View {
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

  /** A square part of `size` × `size` values, smoothed when it is made smaller; each value v becomes (v − zero) / range. */
  patch(place: Affine, size: number, channels: 1 | 3, zero: number, range: number): Float32Array {
    const { data, width, height } = this.picture
    const [a, b, c, d, e, f] = this.toStored(place)
    const steps = Math.min(4, Math.max(1, Math.ceil(Math.hypot(a, d) / 2)))
    const share = 1 / (steps * steps)
    const plane = size * size
    const values = new Float32Array(plane * channels)
    for (let at = 0; at < plane; at++) {
      let red = 0
      let green = 0
      let blue = 0
      for (let n = 0; n < steps * steps; n++) {
        const u = (at % size) + ((n % steps) + 0.5) / steps - 0.5
        const v = Math.floor(at / size) + (Math.floor(n / steps) + 0.5) / steps - 0.5
        const x = Math.min(width - 1.001, Math.max(0, a * u + b * v + c))
        const y = Math.min(height - 1.001, Math.max(0, d * u + e * v + f))
        const right = x - Math.floor(x)
        const down = y - Math.floor(y)
        const i = (Math.floor(y) * width + Math.floor(x)) * 3
        const j = i + width * 3
        const [i0, i1, j0, j1] = [(1 - right) * (1 - down), right * (1 - down), (1 - right) * down, right * down]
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

// ---------------------------------------------------------------------------------------------- where faces are

/** The detector sees 320 × 240 pixels: once the whole picture, then four tiles of one that is nearly twice as large. */
const WIDTH = 320
const HEIGHT = 240
const LARGE = { width: 600, height: 450 }
const TILES: Point[] = [
  [0, 0],
  [280, 0],
  [0, 210],
  [280, 210],
]
const CANDIDATES = 4420

interface Candidate {
  likely: number
  edges: Edges
}

async function detect(picture: Pixels, view: View): Promise<Edges[]> {
  const scale = Math.min(LARGE.width / view.width, LARGE.height / view.height)
  const width = Math.max(1, Math.round(view.width * scale))
  const height = Math.max(1, Math.round(view.height * scale))
  const sideways = view.width !== picture.width || view.rotation === 6 || view.rotation === 8
  const smaller = await sharp(picture.data, { raw: { width: picture.width, height: picture.height, channels: 3 } })
    .resize(sideways ? height : width, sideways ? width : height, { fit: 'fill', kernel: 'cubic' })
    .raw()
    .toBuffer()
  const large = await sharp(smaller, {
    raw: { width: sideways ? height : width, height: sideways ? width : height, channels: 3 },
  })
    .rotate({ 3: 180, 6: 90, 8: 270 }[view.rotation] ?? 0)
    .extend({ right: LARGE.width - width, bottom: LARGE.height - height, background: '#7f7f7f' })
    .raw()
    .toBuffer()
  const whole = await sharp(large, { raw: { ...LARGE, channels: 3 } })
    .resize(WIDTH, HEIGHT, { fit: 'fill', kernel: 'cubic' })
    .raw()
    .toBuffer()

  const found: Candidate[] = []
  const input = new Float32Array(3 * WIDTH * HEIGHT)
  const look = async (pixels: Buffer, stride: number, [x0, y0]: Point, size: number, least: number) => {
    for (let y = 0; y < HEIGHT; y++) {
      for (let x = 0; x < WIDTH; x++) {
        const from = ((y0 + y) * stride + x0 + x) * 3
        const to = y * WIDTH + x
        input[to] = (pixels[from]! - 127) / 128
        input[to + WIDTH * HEIGHT] = (pixels[from + 1]! - 127) / 128
        input[to + 2 * WIDTH * HEIGHT] = (pixels[from + 2]! - 127) / 128
      }
    }
    const { scores, boxes } = await runModel('detect', [1, 3, HEIGHT, WIDTH], input)
    for (let i = 0; i < CANDIDATES; i++) {
      const likely = scores![2 * i + 1]!
      if (likely <= least) continue
      const [left, top, right, bottom] = boxes!.subarray(4 * i, 4 * i + 4) as unknown as Edges
      const cutByTile =
        stride === LARGE.width &&
        ((x0 && left < 0.01) ||
          (y0 && top < 0.01) ||
          (x0 + WIDTH < width && right > 0.99) ||
          (y0 + HEIGHT < height && bottom > 0.99))
      if (cutByTile) continue
      found.push({
        likely,
        edges: [
          Math.max(0, (x0 + left * WIDTH) * size),
          Math.max(0, (y0 + top * HEIGHT) * size),
          Math.min(view.width, (x0 + right * WIDTH) * size),
          Math.min(view.height, (y0 + bottom * HEIGHT) * size),
        ],
      })
    }
  }
  await look(whole, WIDTH, [0, 0], LARGE.width / WIDTH / scale, 0.7)
  for (const tile of TILES)
    if (tile[0] < width && tile[1] < height) await look(large, LARGE.width, tile, 1 / scale, 0.9)
  return withoutRepeats(found)
    .filter(({ likely }) => likely >= 0.85)
    .map(({ edges }) => edges)
}

function withoutRepeats(found: Candidate[]): Candidate[] {
  const kept: Candidate[] = []
  for (const candidate of found.sort((a, b) => b.likely - a.likely)) {
    const repeats = kept.some(({ edges }) => {
      const shared = area(overlap(edges, candidate.edges))
      const [one, other] = [area(edges), area(candidate.edges)]
      return shared > 0.3 * (one + other - shared) || shared > 0.6 * Math.min(one, other)
    })
    if (!repeats) kept.push(candidate)
  }
  return kept
}
const overlap = (a: Edges, b: Edges): Edges => [
  Math.max(a[0], b[0]),
  Math.max(a[1], b[1]),
  Math.min(a[2], b[2]),
  Math.min(a[3], b[3]),
]
const area = ([left, top, right, bottom]: Edges) => Math.max(0, right - left) * Math.max(0, bottom - top)

// ---------------------------------------------------------------------------------------------- what they are like

const EYES = [
  { lids: [37, 38, 40, 41], corners: [36, 39] },
  { lids: [43, 44, 46, 47], corners: [42, 45] },
] as const
/** Where eyes, nose and mouth corners lie in the 112 × 112 pixels that the descriptor is made from. */
const REFERENCE: Point[] = [
  [38.29, 51.7],
  [73.53, 51.5],
  [56.03, 71.74],
  [41.55, 92.37],
  [70.73, 92.2],
]

async function describe(view: View, edges: Edges): Promise<Face> {
  const [left, top, right, bottom] = edges
  const size = bottom - top
  const start: Point = [(left + right - size) / 2, top]
  const square: Affine = [size / 64, 0, start[0], 0, size / 64, start[1]]
  const marks = (await runModel('landmark', [1, 1, 64, 64], view.patch(square, 64, 1, 0, 256))).output!
  const mark = (...indices: readonly number[]) =>
    start.map(
      (from, axis) => from + (size * indices.reduce((sum, i) => sum + marks[2 * i + axis]!, 0)) / indices.length,
    ) as Point

  const closed: number[] = []
  let eyeWidth = 0
  for (const { lids, corners } of EYES) {
    const [x, y] = mark(...lids)
    const width = Math.abs(mark(corners[1])[0] - mark(corners[0])[0]) * 1.6
    const patch = view.patch([width / 24, 0, x - width / 2, 0, width / 24, y - width / 2], 24, 1, 0, 255)
    const [shut, open] = (await runModel('eye', [1, 1, 24, 24], patch)).output! as unknown as [number, number]
    closed.push(1 / (1 + Math.exp(open - shut)))
    eyeWidth = Math.max(eyeWidth, width)
  }

  const points = [mark(...EYES[0].lids), mark(...EYES[1].lids), mark(30), mark(48, 60), mark(54, 64)]
  const aligned = view.patch(similarity(REFERENCE, points), 112, 3, 127, 128)
  const raw = (await runModel('feature', [1, 3, 112, 112], aligned)).output!
  const clarity = Math.hypot(...raw)
  const box = {
    left: left / view.width,
    top: top / view.height,
    right: right / view.width,
    bottom: bottom / view.height,
  }
  return {
    ...turnBox(box, turnBack(view.rotation)),
    closed: closed as [number, number],
    eyeWidth,
    clarity,
    descriptor: raw.map(value => value / clarity),
  }
}

/** The turn, scale and shift that bring one set of points closest to the other. */
function similarity(from: Point[], to: Point[]): Affine {
  const centre = (points: Point[]): Point =>
    [0, 1].map(i => points.reduce((sum, p) => sum + p[i]!, 0) / points.length) as Point
  const [fromX, fromY] = centre(from)
  const [toX, toY] = centre(to)
  let [along, across, total] = [0, 0, 0]
  from.forEach(([x, y], i) => {
    const [u, v, p, q] = [x - fromX, y - fromY, to[i]![0] - toX, to[i]![1] - toY]
    along += p * u + q * v
    across += q * u - p * v
    total += u * u + v * v
  })
  const [a, b] = [along / total, across / total]
  return [a, -b, toX - a * fromX + b * fromY, b, a, toY - b * fromX - a * fromY]
}
