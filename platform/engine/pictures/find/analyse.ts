import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { threadId } from 'node:worker_threads'
import { addProfile } from '../read/jpeg.ts'
import { type Decoded, decode, fromPixels, type Pixels, type Size, toGrey } from '../read/pixels.ts'
import type { FaceFindings, PictureFindings, PictureJob, Spot } from '../types.ts'
import { type Face, findFaces } from './faces.ts'
import { clearestCell, focusOf, type Grey, measureCells } from './focus.ts'
import { hashOf } from './hash.ts'

/** The page takes nothing smaller for a finished preview. */
const LEAST_PIXELS = 1_921_000
const LONG_EDGE = 2048
const LONGEST_EDGE = 6144
const COLUMNS = 24

/** All that is made of and found in one photograph, from one decoding. Runs in a worker. */
export async function analyse(job: PictureJob): Promise<PictureFindings> {
  // Small pictures are looked at as they are: enlarged ones would seem out of focus.
  const decoded = await decode(job, LONG_EDGE, size => (isSmall(size) ? size : previewSize(size)))
  const { pixels, rotation, originalWidth, originalHeight, damaged } = decoded
  const { width, height } = isSmall(pixels) ? previewSize(pixels) : pixels
  const [findings] = await Promise.all([look(pixels, rotation), writePictures(decoded, { width, height }, job)])
  return { rotation, originalWidth, originalHeight, damaged, width, height, ...findings }
}

/** Sides are multiples of 8, so that the thumbnail's are exact eighths; panoramas get more than 2048 pixels. */
function previewSize(size: Size): Size {
  const scale = previewEdge(size) / Math.max(size.width, size.height)
  const side = (pixels: number) => Math.max(8, Math.ceil((pixels * scale) / 8 - 0.01) * 8)
  return { width: side(size.width), height: side(size.height) }
}
function previewEdge({ width, height }: Size): number {
  const ratio = Math.max(width, height) / Math.min(width, height)
  return Math.min(LONGEST_EDGE, Math.max(LONG_EDGE, Math.sqrt(LEAST_PIXELS * ratio) + 8))
}
const isSmall = (size: Size) => Math.max(size.width, size.height) < 0.97 * previewEdge(size)

async function writePictures({ pixels, profile }: Decoded, { width, height }: Size, { preview, thumb }: PictureJob) {
  const options = { quality: 80, optimiseCoding: false }
  const whole = width === pixels.width ? fromPixels(pixels) : fromPixels(pixels).resize(width, height, { fit: 'fill' })
  const [large, small] = await Promise.all([
    whole.jpeg(options).toBuffer(),
    fromPixels(pixels)
      .resize(width / 8, height / 8, { fit: 'fill', kernel: 'cubic' })
      .jpeg(options)
      .toBuffer(),
  ])
  await writeWhole(thumb, addProfile(small, profile))
  await writeWhole(preview, addProfile(large, profile))
}

async function writeWhole(file: string, data: Buffer): Promise<void> {
  const unfinished = `${file}.${process.pid}-${threadId}.part`
  await mkdir(dirname(file), { recursive: true })
  try {
    await writeFile(unfinished, data)
    await rename(unfinished, file)
  } catch (error) {
    await rm(unfinished, { force: true })
    throw error
  }
}

// ---------------------------------------------------------------------------------------------- findings

async function look(pixels: Pixels, rotation: number) {
  const grey = toGrey(pixels)
  const whole = { left: 0, top: 0, width: grey.width, height: grey.height }
  const cells = measureCells(grey, whole, Math.max(grey.width, grey.height) / COLUMNS)
  const focus = focusOf(cells)
  const faces = judgeFaces(await findFaces(pixels, rotation), grey)
  return { hash: hashOf(grey, rotation), focus, hotPoint: findHotPoint(), faces }

  function findHotPoint(): Spot | null {
    const main = faces.filter(face => face.main > 0).sort((a, b) => b.main - a.main)[0]
    if (main) return { x: (main.left + main.right) / 2, y: (main.top + main.bottom) / 2, heat: 1 }
    const clearest = clearestCell(cells)
    return clearest && focus !== null ? { x: clearest.x, y: clearest.y, heat: focus } : null
  }
}

function judgeFaces(faces: Face[], grey: Grey): FaceFindings[] {
  const real = faces.filter(face => face.clarity >= 1.8)
  const isBackground = (face: Face) => face.clarity < 2.3
  const sizeOf = (face: Face) => Math.max((face.right - face.left) * grey.width, (face.bottom - face.top) * grey.height)
  const scale = LONG_EDGE / Math.max(grey.width, grey.height)
  const largest = Math.max(...real.filter(face => !isBackground(face)).map(sizeOf))
  return real.map(face => {
    const { left, top, right, bottom, closed, eyeWidth, descriptor } = face
    const area = {
      left: left * grey.width,
      top: top * grey.height,
      width: (right - left) * grey.width,
      height: (bottom - top) * grey.height,
    }
    const fromCentre = Math.hypot(left + right - 1, top + bottom - 1) / Math.SQRT2
    const background = isBackground(face)
    const agreed = closed.every(eye => eye <= 0.4) || closed.every(eye => eye >= 0.6)
    return {
      left,
      top,
      right,
      bottom,
      background,
      closed: agreed && eyeWidth * scale >= 20 ? (closed[0] + closed[1]) / 2 : null,
      focus: focusOf(measureCells(grey, area, Math.max(area.width, area.height) / 4)),
      main: background ? 0 : (sizeOf(face) / largest) * (1 - fromCentre / 2),
      descriptor: Uint8Array.from(descriptor, value => Math.max(-127, Math.min(127, Math.round(value * 512)))),
    }
  })
}
