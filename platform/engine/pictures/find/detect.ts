import sharp, { type Sharp } from 'sharp'
import { fromPixels, type Pixels, type Size } from '../read/pixels.ts'
import { turnBack, turnBox } from '../turn.ts'
import type { Box } from '../types.ts'
import { canRunModels, runModel } from './models.ts'
import type { Point } from './view.ts'

/** A face that was found. Its edges are in 0..1 of the stored picture. */
export interface DetectedFace extends Box {
  likely: number
  /** The rotation that shows the face upright. */
  rotation: number
  /** Whether it was found only in parts of the picture. Then it may be half of a large face. */
  inPart: boolean
  /**
   * The same face, found in pictures that are turned another way. A lying face looks like a face in the upright
   * picture, too.
   */
  otherwise: DetectedFace[]
}

/** The detector sees 320 × 240 pixels: first the whole picture, then four parts of one nearly twice as large. */
const FRAME = { width: 320, height: 240 }
const LARGE = { width: 600, height: 450 }
/** For large groups. Parts of this picture overlap by more than a small face. */
const LARGER = { width: 1200, height: 900 }
const CANDIDATES = 4420

/** If nothing is likelier a face than this, nobody is there: looking closer would double the time for a landscape. */
const PERHAPS = 0.5
const LIKELY = 0.85
/** Parts of pictures and turned pictures show more things that look like a face. */
const LIKELY_IN_PART = 0.9
const LIKELY_IN_TURNED = 0.98
const TURNED_YIELDS = 0.01

/** As a share of the long edge. The eyes of smaller faces show little in a preview. */
const SMALL = 0.04
const isSmall =
  ({ width, height }: Size) =>
  ({ left, top, right, bottom, rotation }: DetectedFace): boolean => {
    const own = rotation === 6 || rotation === 8 ? (right - left) * width : (bottom - top) * height
    return own < SMALL * Math.max(width, height)
  }
export const areMostlySmall = (faces: DetectedFace[], picture: Size) =>
  faces.filter(isSmall(picture)).length >= faces.length / 2

/** Finds the faces in a picture, also those of people who lie or lean. */
export async function detectFaces(picture: Pixels, rotation: number): Promise<DetectedFace[]> {
  if (!(await canRunModels())) return []
  const found: DetectedFace[] = []
  let isAnyoneThere = false
  const input = new Float32Array(3 * FRAME.width * FRAME.height)
  const look = async (shown: Shown, shownAs: number, least: number, from?: Point) => {
    for (const { likely, ...box } of await lookAt(shown, input, from)) {
      isAnyoneThere = true
      if (likely <= least) continue
      found.push({
        ...turnBox(box, turnBack(shownAs)),
        likely,
        rotation: shownAs,
        inPart: from !== undefined,
        otherwise: [],
      })
    }
  }
  const large = await shrink(fromPixels(picture), picture, angleOf(rotation), LARGE)
  const turned = (angle: number) => shrink(pictureOf(large), large, angle, FRAME)
  await look(await turned(0), rotation, LIKELY)
  for (const from of partsOf(large, 2)) await look(large, rotation, LIKELY_IN_PART, from)
  for (const angle of [90, 270])
    await look(await turned(angle), rotationOf(angleOf(rotation) + angle), LIKELY_IN_TURNED)
  const clear = withoutRepeats(found, rotation)
  if (!isAnyoneThere || !areMostlySmall(clear, picture)) return clear
  const larger = await shrink(fromPixels(picture), picture, angleOf(rotation), LARGER)
  found.length = 0
  for (const from of partsOf(larger, 5)) await look(larger, rotation, LIKELY_IN_PART, from)
  return withoutRepeats([...clear, ...found.filter(isSmall(picture))], rotation)
}

/** Returns the upper left corners of the parts, with `count` parts in each row and column of the whole frame. */
function partsOf({ frame, width, height }: Shown, count: number): Point[] {
  const places = (whole: number, part: number, filled: number) =>
    Array.from({ length: count }, (_, at) => Math.round(((whole - part) * at) / (count - 1))).filter(at => at < filled)
  return places(frame.height, FRAME.height, height).flatMap(y =>
    places(frame.width, FRAME.width, width).map((x): Point => [x, y]),
  )
}

const ROTATIONS = [1, 6, 3, 8]
const angleOf = (rotation: number) => 90 * Math.max(0, ROTATIONS.indexOf(rotation))
const rotationOf = (angle: number) => ROTATIONS[(angle / 90) % 4]!

/** A small picture in the upper left corner of a frame, which is grey where the picture does not fill it. */
interface Shown extends Size {
  data: Buffer
  frame: Size
}

async function shrink(picture: Sharp, { width, height }: Size, angle: number, frame: Size): Promise<Shown> {
  const sideways = angle % 180 === 90
  const scale = Math.min(frame.width / (sideways ? height : width), frame.height / (sideways ? width : height))
  const own = { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
  const size = sideways ? { width: own.height, height: own.width } : own
  const small = await picture
    .resize({ ...own, fit: 'fill', kernel: 'cubic' })
    .raw()
    .toBuffer()
  return { ...size, data: turnInto(frame, { data: small, ...own }, angle), frame }
}

/** Copies a picture into a frame, turned. For such a small picture this is faster than an image library. */
function turnInto(frame: Size, { data, width, height }: Pixels, angle: number): Buffer {
  const turned = Buffer.alloc(3 * frame.width * frame.height, 0x7f)
  const row = 3 * frame.width
  // where the first pixel goes, and how far from there the pixels beside and below it go
  const [first, beside, below] = {
    0: [0, 3, row],
    90: [3 * (height - 1), row, -3],
    180: [(height - 1) * row + 3 * (width - 1), -3, -row],
    270: [(width - 1) * row, -row, 3],
  }[angle] as [number, number, number]
  for (let y = 0, at = 0; y < height; y++)
    for (let x = 0, to = first + y * below; x < width; x++, at += 3, to += beside) {
      turned[to] = data[at]!
      turned[to + 1] = data[at + 1]!
      turned[to + 2] = data[at + 2]!
    }
  return turned
}
const pictureOf = ({ data, frame, width, height }: Shown) =>
  sharp(data, { raw: { ...frame, channels: 3 } }).extract({ left: 0, top: 0, width, height })

/** Finds what looks like a face in a picture, or in its part that begins at `from`. Boxes are in 0..1 of the whole. */
async function lookAt({ data, frame, width, height }: Shown, input: Float32Array, from?: Point) {
  const [x0, y0] = from ?? [0, 0]
  const plane = FRAME.width * FRAME.height
  for (let to = 0, y = y0; y < y0 + FRAME.height; y++)
    for (let at = (y * frame.width + x0) * 3, end = at + 3 * FRAME.width; at < end; at += 3, to++) {
      input[to] = (data[at]! - 127) / 128
      input[to + plane] = (data[at + 1]! - 127) / 128
      input[to + 2 * plane] = (data[at + 2]! - 127) / 128
    }
  const { scores, boxes } = await runModel('detect', [1, 3, FRAME.height, FRAME.width], input)
  const found: (Box & { likely: number })[] = []
  for (let i = 0; i < CANDIDATES; i++) {
    const likely = scores![2 * i + 1]!
    if (likely <= PERHAPS) continue
    const [left, top, right, bottom] = boxes!.subarray(4 * i, 4 * i + 4) as unknown as [number, number, number, number]
    const isCut =
      (x0 && left < 0.01) ||
      (y0 && top < 0.01) ||
      (from && x0 + FRAME.width < width && right > 0.99) ||
      (from && y0 + FRAME.height < height && bottom > 0.99)
    if (isCut) continue
    found.push({
      likely,
      left: Math.max(0, (x0 + left * FRAME.width) / width),
      top: Math.max(0, (y0 + top * FRAME.height) / height),
      right: Math.min(1, (x0 + right * FRAME.width) / width),
      bottom: Math.min(1, (y0 + bottom * FRAME.height) / height),
    })
  }
  return found
}

/** Keeps only the likeliest of those that show the same face. */
function withoutRepeats(found: DetectedFace[], rotation: number): DetectedFace[] {
  const weight = (face: DetectedFace) => face.likely - (face.rotation === rotation ? 0 : TURNED_YIELDS)
  const whole = found.filter(({ inPart }) => !inPart)
  const isHalf = (part: DetectedFace) =>
    whole.some(face => area(face) > 1.3 * area(part) && area(overlap(face, part)) > 0.5 * area(part))
  const kept: DetectedFace[] = []
  for (const face of found.sort((a, b) => weight(b) - weight(a))) {
    if (face.inPart && isHalf(face)) continue
    const same = kept.find(other => {
      const shared = area(overlap(face, other))
      const [one, two] = [area(face), area(other)]
      return shared > 0.3 * (one + two - shared) || shared > 0.6 * Math.min(one, two)
    })
    if (!same) kept.push(face)
    else if (![same, ...same.otherwise].some(({ rotation }) => rotation === face.rotation)) same.otherwise.push(face)
    if (same && !face.inPart) same.inPart = false
  }
  return kept
}
const overlap = (a: Box, b: Box): Box => ({
  left: Math.max(a.left, b.left),
  top: Math.max(a.top, b.top),
  right: Math.min(a.right, b.right),
  bottom: Math.min(a.bottom, b.bottom),
})
const area = ({ left, top, right, bottom }: Box) => Math.max(0, right - left) * Math.max(0, bottom - top)
