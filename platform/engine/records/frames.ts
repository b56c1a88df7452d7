// An export can show another frame than its RAW file: it is cropped, or upright. Then crop and rotation are those of the
// RAW file. If only the export is left, it is shown as it is, until somebody decides about it. What was decided about the
// RAW file is kept until that is back. The same holds for the HEIC files of phones.
import { type Decision, type Reading, readingOf, type Since, sinceOf } from './decisionsInFiles.ts'
import type { ImageRow } from './images.ts'

/**
 * Whether a JPEG shows what its RAW file shows, in any size, so that a crop fits both. Exports are often cropped, and
 * upright. All sizes are those of the stored pictures; if one is unknown, nothing says that the frames differ.
 */
export function showsFrameOf(raw: Partial<Framed>, jpeg: Partial<Framed & { isCropped: boolean }>): boolean {
  if (jpeg.isCropped) return false
  if (!raw.width || !raw.height || !jpeg.width || !jpeg.height) return true
  if (jpeg.orientation === 1 && raw.orientation !== 1) return false
  const [across, down] = [raw.width * jpeg.height, jpeg.width * raw.height]
  return Math.abs(across - down) < FRAMES_DIFFER * across
}
type Framed = Record<'width' | 'height' | 'orientation', number>
/** Cameras leave out some pixels at the edges, in old RAW files almost a hundredth. */
const FRAMES_DIFFER = 0.01

/** What was decided about the frame of one file, when, and what the files said about it. */
export interface FrameDecisions extends Pick<ImageRow, 'crop' | 'turned'> {
  since: Since
  own: Reading['own']
  side?: Reading['side']
}

/** Returns the image with the decisions about the frame that is shown now. `now` is what the files say. */
export function withOwnFrame(image: ImageRow, now: Reading, isRawThere: boolean): ImageRow {
  const told = readingOf(image)
  if (told?.frameOfRaw && isRawThere) return change(image, { ...told, frameOfRaw: undefined }, told.frameOfRaw)
  if (!told?.isJpegReframed || isRawThere) return image
  const { crop, turned } = image
  const frameOfRaw = { crop, turned, since: sinceOf(image), own: told.own, side: told.side }
  return change(image, { ...told, frameOfRaw }, { crop: null, turned: null, since: {}, own: now.own, side: now.side })
}

function change(image: ImageRow, told: Reading, { crop, turned, since, own, side }: FrameDecisions): ImageRow {
  const changed = { ...told, own: mix(told.own, own), side: told.side && mix(told.side, side), at: mix(told.at) }
  return {
    ...image,
    ...{ crop, turned },
    since: JSON.stringify(mix(sinceOf(image), since)),
    told: JSON.stringify(changed),
  }
}

/** Returns the first record with the crop and the rotation of the second one. */
const mix = <Value extends Partial<Record<Decision, unknown>>>(all?: Value, frame?: Value) =>
  ({ ...all, crop: frame?.crop, turned: frame?.turned }) as Value
