import type { Pixels } from '../read/pixels.ts'
import { turnBox } from '../turn.ts'
import type { Box } from '../types.ts'
import { areMostlySmall, type DetectedFace, detectFaces } from './detect.ts'
import { runModel } from './models.ts'
import { type Affine, type Point, View } from './view.ts'

export interface Face extends Box, Pick<DetectedFace, 'inPart'> {
  /** Probability that it is a face. */
  likely: number
  /** Height in pixels of the picture that it was described from. */
  height: number
  /** Probability for each eye that it is closed. */
  closed: [number, number]
  /** Width of the larger eye's patch in pixels. */
  eyeWidth: number
  /** Brightness below the eyes, compared with the cheeks: dark glasses reach down there, closed lids do not. */
  belowEyes: number
  /** The gap between the lids, in widths of the eye: the mean of both eyes. */
  lidGap: number
  /** How far the tip of the nose reaches from the eyes (0) to the mouth (1): far on faces that are bent down. */
  noseReach: number
  /** How wide the mouth is, and how far apart the lips are, both in distances between the eyes. */
  mouth: { width: number; gap: number }
  /** How much several looks at the face disagree about where eyes, nose and mouth are, in heights of the face. */
  unsure: number
  /**
   * How far the nose lies off the middle of the eyes, towards the second one, in distances between them. Far in faces
   * seen from the side.
   */
  turned: number
  /** Length of the raw descriptor: short ones come from blurred, turned and wrongly found faces. */
  clarity: number
  /** 512 values of length 1. */
  descriptor: Float32Array
}

/**
 * Finds the faces of a preview. It is looked at as displayed, but boxes are in 0..1 of the stored picture. If most
 * faces are small, as in large groups, their eyes are looked at in a larger picture of the photograph, if there is one.
 */
export async function findFaces(
  preview: Pixels,
  rotation: number,
  makeLarger?: () => Promise<Pixels | undefined>,
): Promise<Face[]> {
  const found = await detectFaces(preview, rotation)
  const larger = found.length > 1 && areMostlySmall(found, preview) && (await makeLarger?.())
  const faces: Face[] = []
  for (const face of found) faces.push(await describe(larger || preview, face))
  return faces
}

const EYES = [
  { lids: [37, 38, 40, 41], corners: [36, 39], mouth: [48, 60] },
  { lids: [43, 44, 46, 47], corners: [42, 45], mouth: [54, 64] },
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

async function describe(picture: Pixels, found: DetectedFace): Promise<Face> {
  let layout = await layOut(picture, found)
  for (const other of found.otherwise) {
    if (layout.unsure < UPRIGHT) break
    const turned = await layOut(picture, other)
    if (turned.unsure < layout.unsure) layout = turned
  }
  const { face, view, size, first, mean } = layout
  const mark = (...indices: readonly number[]) => pointOf(first, indices)

  const closed: number[] = []
  let eyeWidth = 0
  let belowEyes = 0
  for (const { lids, corners, mouth } of EYES) {
    const [x, y] = mark(...lids)
    const [u, v] = mark(...mouth)
    const own = Math.abs(mark(corners[1])[0] - mark(corners[0])[0])
    closed.push(await seemsClosed(view, [x, y], 1.6 * own))
    eyeWidth = Math.max(eyeWidth, 1.6 * own)
    const cheek = lightAt(view, [x + 0.7 * (u - x), y + 0.7 * (v - y)], 0.5 * own)
    belowEyes = Math.max(belowEyes, lightAt(view, [x, y + 0.5 * own], 0.3 * own) / Math.max(0.02, cheek))
  }

  const [left, right] = [mark(...EYES[0].lids), mark(...EYES[1].lids)]
  const points = [EYES[0].lids, EYES[1].lids, [NOSE], EYES[0].mouth, EYES[1].mouth].map(part => pointOf(mean, part))
  const aligned = view.patch(similarity(REFERENCE, points), 112, 3, 127, 128)
  const raw = (await runModel('feature', [1, 3, 112, 112], aligned)).output!
  const clarity = Math.hypot(...raw)
  return {
    ...face,
    inPart: found.inPart,
    height: size,
    closed: closed as [number, number],
    eyeWidth,
    belowEyes,
    lidGap: (lidGapOf(mean, 36) + lidGapOf(mean, 42)) / 2,
    noseReach: along(points[2]!, middleOf(points[0]!, points[1]!), middleOf(points[3]!, points[4]!)),
    mouth: mouthOf(mean),
    turned: offMiddle(left, right, mark(NOSE)),
    clarity,
    unsure: layout.unsure,
    descriptor: raw.map(value => value / clarity),
  }
}

/** Several looks at a face disagree by more than this if it does not stand upright; see `unsure`. */
const UPRIGHT = 0.3

/** Finds eyes, nose and mouth of a face, in the picture turned the way in which the face was found. */
async function layOut(picture: Pixels, face: DetectedFace) {
  const view = new View(picture, face.rotation)
  const { left, top, right, bottom } = turnBox(face, face.rotation)
  const size = (bottom - top) * view.height
  const middle: Point = [((left + right) * view.width) / 2, ((top + bottom) * view.height) / 2]
  const looks: Float32Array[] = []
  for (const look of LOOKS) looks.push(await findMarks(view, middle, size, look))
  // Each look is off by a little: the more exactly a face is laid out, the less strangers look alike.
  const mean = looks[0]!.map((_, i) => looks.reduce((sum, marks) => sum + marks[i]!, 0) / looks.length)
  const apart = looks.reduce((sum, marks) => sum + marks.reduce((own, mark, i) => own + (mark - mean[i]!) ** 2, 0), 0)
  const unsure = Math.sqrt(apart) / size
  return { face, view, size, first: looks[0]!, mean, unsure }
}

const pointOf = (marks: Float32Array, indices: readonly number[]) =>
  [0, 1].map(axis => indices.reduce((sum, i) => sum + marks[2 * i + axis]!, 0) / indices.length) as Point

/** Several looks at a face, each moved a little across or down, or of another size. */
const LOOKS = [
  [0, 0, 1],
  [-0.04, 0, 1],
  [0.04, 0, 1],
  [0, -0.04, 1],
  [0, 0.04, 1],
  [0, 0, 0.93],
  [0, 0, 1.08],
] as const
type Look = (typeof LOOKS)[number]

/** Returns the marks of eyes, nose, mouth and outline, x and y in turn. */
async function findMarks(view: View, [x, y]: Point, face: number, [across, down, part]: Look): Promise<Float32Array> {
  const size = part * face
  const [left, top] = [x + across * face - size / 2, y + down * face - size / 2]
  const patch = view.patch([size / 64, 0, left, 0, size / 64, top], 64, 1, 0, 256)
  const marks = (await runModel('landmark', [1, 1, 64, 64], patch)).output!
  return marks.map((mark, i) => (i % 2 ? top : left) + size * mark)
}

/** Further looks at an eye: how far beside it, in widths of the eye, and how large. */
const ASIDE = [-0.08, 0, 0.08]
const SIZES = [0.85, 1, 1.18]
const SURE = 4

/**
 * Returns the probability that an eye is closed. A glint or a hair can mislead a single look: if that is not sure, many
 * looks around it count together.
 */
async function seemsClosed(view: View, [x, y]: Point, eye: number): Promise<number> {
  const look = async (across = 0, down = 0, size = 1) => {
    const width = eye * size
    const [left, top] = [x + across * eye - width / 2, y + down * eye - width / 2]
    const patch = view.patch([width / 24, 0, left, 0, width / 24, top], 24, 1, 0, 255)
    const [shut, open] = (await runModel('eye', [1, 1, 24, 24], withContrast(patch))).output!
    return shut! - open!
  }
  let closed = await look()
  if (Math.abs(closed) < SURE) {
    const looks: number[] = []
    for (const size of SIZES)
      for (const across of ASIDE) for (const down of ASIDE) looks.push(await look(across, down, size))
    closed = looks.reduce((sum, one) => sum + one, 0) / looks.length
  }
  return 1 / (1 + Math.exp(-closed))
}

function lightAt(view: View, [x, y]: Point, size: number): number {
  const patch = view.patch([size / 8, 0, x - size / 2, 0, size / 8, y - size / 2], 8, 1, 0, 255)
  return patch.sort()[32]!
}

/** Gives an eye the contrast of a well lit one. In flat light, or too bright, eyes look closed to the model. */
function withContrast(patch: Float32Array): Float32Array {
  const sorted = patch.toSorted()
  const [dark, bright] = [sorted[Math.floor(0.05 * sorted.length)]!, sorted[Math.floor(0.95 * sorted.length)]!]
  return patch.map(value => 0.2 + (0.52 * (value - dark)) / Math.max(0.02, bright - dark))
}

const offMiddle = (left: Point, right: Point, place: Point): number => along(place, left, right) - 0.5

const middleOf = ([a, b]: Point, [c, d]: Point): Point => [(a + c) / 2, (b + d) / 2]

/** Returns where a place lies on the way from one point (0) to another (1). */
function along([x, y]: Point, [fromX, fromY]: Point, [toX, toY]: Point): number {
  const [wayX, wayY] = [toX - fromX, toY - fromY]
  return ((x - fromX) * wayX + (y - fromY) * wayY) / (wayX ** 2 + wayY ** 2 || 1)
}

/**
 * Returns the gap between the lids. An eye has six marks: a corner, two on the upper lid, the other corner, two on the
 * lower lid.
 */
function lidGapOf(marks: Float32Array, eye: number): number {
  const [from, to] = [pointOf(marks, [eye]), pointOf(marks, [eye + 3])]
  const [upper, lower] = [pointOf(marks, [eye + 1, eye + 2]), pointOf(marks, [eye + 4, eye + 5])]
  const [wayX, wayY] = [to[0] - from[0], to[1] - from[1]]
  return (wayX * (lower[1] - upper[1]) - wayY * (lower[0] - upper[0])) / (wayX ** 2 + wayY ** 2 || 1)
}

function mouthOf(marks: Float32Array): Face['mouth'] {
  const apart = (one: readonly number[], other: readonly number[]) => {
    const [[x, y], [u, v]] = [pointOf(marks, one), pointOf(marks, other)]
    return Math.hypot(u - x, v - y)
  }
  const eyes = apart(EYES[0].corners, EYES[1].corners)
  return { width: apart([48], [54]) / eyes, gap: apart([62], [66]) / eyes }
}

/** Returns the turn, scale and shift that bring one set of points closest to the other. */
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
