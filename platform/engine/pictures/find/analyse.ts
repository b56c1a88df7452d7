import { inEighths, isSmall, LEAST_PIXELS, LONG_EDGE, previewSize, writeFaces, writePictures } from '../draw.ts'
import { isRaw } from '../read/extension.ts'
import { holdsHeic } from '../read/heic.ts'
import { type Decoded, decode, type Pixels, toGrey } from '../read/pixels.ts'
import type { PictureFindings, PictureJob, Spot } from '../types.ts'
import { findFaces } from './faces.ts'
import { clearestCell, focusOf, measureCells } from './focus.ts'
import { hashOf } from './hash.ts'
import { judgeFaces } from './judge.ts'
import { lightOf, tonesOf } from './light.ts'
import { canRunModels } from './models.ts'

const COLUMNS = 24

/** Makes the pictures of a photograph and finds what it shows, from a single decoding. Runs in a worker. */
export async function analyse(job: PictureJob): Promise<PictureFindings> {
  // Small pictures are analysed as they are: enlarged ones would seem out of focus.
  const decoded = await decode(job, LONG_EDGE, size => (isSmall(size) ? size : previewSize(size)))
  const found = await analyseDecoded(decoded, job, () => decodeLarger(decoded, job))
  const { buffer } = decoded.pixels.data
  if (buffer instanceof ArrayBuffer) buffer.transfer(0) // gives the memory back at once
  return found
}

/** `makeLarger` decodes a larger picture of the photograph, if there may be one. */
export async function analyseDecoded(
  decoded: Decoded,
  job: PictureJob,
  makeLarger?: () => Promise<Pixels | undefined>,
): Promise<PictureFindings> {
  const { pixels, rotation, originalWidth, originalHeight, damaged } = decoded
  const isCoarse = isRaw(job.file) && pixels.width * pixels.height < LEAST_PIXELS
  const awaitsBetter = isCoarse && job.develops
  const { width, height } = isSmall(pixels) && !awaitsBetter ? previewSize(pixels) : inEighths(pixels)
  const [findings] = await Promise.all([
    look(pixels, rotation, makeLarger),
    writePictures(decoded, { width, height }, job),
  ])
  if (job.faces) await writeFaces(decoded, findings.faces, job.faces)
  return { rotation, originalWidth, originalHeight, damaged, width, height, isCoarse, ...findings }
}

// ---------------------------------------------------------------------------------------------- findings

/** Decodes a larger picture. Returns nothing if it has hardly more pixels, or would take a second to decode. */
async function decodeLarger({ pixels, originalWidth, originalHeight }: Decoded, job: PictureJob) {
  if (Math.max(originalWidth, originalHeight) < 1.4 * Math.max(pixels.width, pixels.height)) return
  if (await holdsHeic(job.file)) return
  const larger = await decode(job, 2 * LONG_EDGE, ({ width, height }) => {
    const scale = Math.min(1, (2 * LONG_EDGE) / Math.max(width, height))
    return { width: Math.round(width * scale), height: Math.round(height * scale) }
  })
  const isSame = Math.abs((larger.pixels.width * pixels.height) / (larger.pixels.height * pixels.width) - 1) < 0.02
  return isSame && larger.pixels.width > pixels.width ? larger.pixels : undefined // RAW files may crop it differently
}

async function look(pixels: Pixels, rotation: number, makeLarger?: () => Promise<Pixels | undefined>) {
  const grey = toGrey(pixels)
  const whole = { left: 0, top: 0, width: grey.width, height: grey.height }
  const cells = measureCells(grey, whole, Math.max(grey.width, grey.height) / COLUMNS)
  const focus = focusOf(cells)
  const faces = judgeFaces(await findFaces(pixels, rotation, makeLarger), grey)
  const light = lightOf(grey, faces)
  const found = { hash: hashOf(grey, rotation), focus, light, tones: tonesOf(grey), hotPoint: findHotPoint(), faces }
  return (await canRunModels()) ? found : { ...found, withoutModels: true as const }

  function findHotPoint(): Spot | null {
    const main = faces.filter(face => face.main > 0).sort((a, b) => b.main - a.main)[0]
    if (main) return { x: (main.left + main.right) / 2, y: (main.top + main.bottom) / 2, heat: 1 }
    const clearest = clearestCell(cells)
    return clearest && focus !== null ? { x: clearest.x, y: clearest.y, heat: focus } : null
  }
}
