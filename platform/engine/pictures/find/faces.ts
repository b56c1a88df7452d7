import type { Pixels } from '../read/pixels.ts'
import { turnBox } from '../turn.ts'
import type { Box } from '../types.ts'
import { detectFaces, type Found } from './detect.ts'
import { runModel } from './models.ts'
import { type Affine, type Point, View } from './view.ts'

export interface Face extends Box {
  /** Probability that it is one. */
  likely: number
  /** In pixels of the picture that it was described from. */
  height: number
  /** Probability for each eye that it is closed. */
  closed: [number, number]
  /** Width of the larger eye's patch in pixels. */
  eyeWidth: number
  /** How far the nose lies off the middle of the eyes, in distances between them: high in faces seen from the side. */
  turned: number
  /** Length of the raw descriptor: short ones come from blurred, turned and wrongly found faces. */
  clarity: number
  /** 512 values of length 1. */
  descriptor: Float32Array
}

/** Faces of this height in pixels of the preview have eyes of which little can be told. */
const SMALL = 80

/**
 * Finds the faces of a preview. Boxes are in 0..1 of the stored picture; it is looked at as displayed. Where all faces are
 * small, as in large groups, they are described from a larger picture of the photograph, if there is one.
 */
export async function findFaces(
  preview: Pixels,
  rotation: number,
  makeLarger?: () => Promise<Pixels | undefined>,
): Promise<Face[]> {
  const found = await detectFaces(preview, rotation)
  const areSmall = found.length > 1 && found.every(face => heightOf(face, preview) < SMALL)
  const picture = (areSmall && (await makeLarger?.())) || preview
  const faces: Face[] = []
  for (const face of found) faces.push(await describe(picture, face))
  return faces
}

function heightOf({ left, top, right, bottom, rotation }: Found, { width, height }: Pixels): number {
  return rotation === 6 || rotation === 8 ? (right - left) * width : (bottom - top) * height
}

const EYES = [
  { lids: [37, 38, 40, 41], corners: [36, 39] },
  { lids: [43, 44, 46, 47], corners: [42, 45] },
] as const
const NOSE = 30
/** Where eyes, nose and mouth corners lie in the 112 × 112 pixels that the descriptor is made from. */
const REFERENCE: Point[] = [
  [38.29, 51.7],
  [73.53, 51.5],
  [56.03, 71.74],
  [41.55, 92.37],
  [70.73, 92.2],
]

async function describe(picture: Pixels, { likely, rotation, inPart: _, ...box }: Found): Promise<Face> {
  const view = new View(picture, rotation)
  const shown = turnBox(box, rotation)
  const size = (shown.bottom - shown.top) * view.height
  const start: Point = [((shown.left + shown.right) * view.width - size) / 2, shown.top * view.height]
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
    const [shut, open] = (await runModel('eye', [1, 1, 24, 24], withContrast(patch))).output! as unknown as [
      number,
      number,
    ]
    closed.push(1 / (1 + Math.exp(open - shut)))
    eyeWidth = Math.max(eyeWidth, width)
  }

  const [left, right] = [mark(...EYES[0].lids), mark(...EYES[1].lids)]
  const points = [left, right, mark(NOSE), mark(48, 60), mark(54, 64)]
  const aligned = view.patch(similarity(REFERENCE, points), 112, 3, 127, 128)
  const raw = (await runModel('feature', [1, 3, 112, 112], aligned)).output!
  const clarity = Math.hypot(...raw)
  return {
    ...box,
    likely,
    height: size,
    closed: closed as [number, number],
    eyeWidth,
    turned: offMiddle(left, right, mark(NOSE)),
    clarity,
    descriptor: raw.map(value => value / clarity),
  }
}

/** Eyes in flat light, or too bright, look closed to the model: each gets the contrast of a well lit one. */
function withContrast(patch: Float32Array): Float32Array {
  const sorted = patch.toSorted()
  const [dark, bright] = [sorted[Math.floor(0.05 * sorted.length)]!, sorted[Math.floor(0.95 * sorted.length)]!]
  return patch.map(value => 0.2 + (0.52 * (value - dark)) / Math.max(0.02, bright - dark))
}

function offMiddle([leftX, leftY]: Point, [rightX, rightY]: Point, [x, y]: Point): number {
  const [acrossX, acrossY] = [rightX - leftX, rightY - leftY]
  const along = (x - (leftX + rightX) / 2) * acrossX + (y - (leftY + rightY) / 2) * acrossY
  return Math.abs(along) / (acrossX ** 2 + acrossY ** 2 || 1)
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
