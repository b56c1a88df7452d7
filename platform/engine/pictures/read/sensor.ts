import { readFile } from 'node:fs/promises'
import type { PictureSource } from '../types.ts'
import { complaints, loadLibRaw } from './libraw.ts'
import { type Decoded, fromPixels, type Pixels, type Size, toPixels } from './pixels.ts'
import { PictureProblem } from './problem.ts'
import { partShown } from './shape.ts'

/** How to fill in the two colours that each pixel of a sensor lacks: sharp, and twice as fast as the best way. */
const FULL_SIZE = { userQual: 2 }

/**
 * Develops a RAW file from the sensor's data, at half its size: sharper than any preview. That takes a second and up to
 * half a gigabyte, so only one runs at a time. It needs a thread of its own; see `loadLibRaw`. `shown` is the size of
 * the camera's own picture, in any scale: only what that shows is kept. With `isFull`, it keeps all pixels.
 */
export async function developSensor({ file, metadata }: PictureSource, shown?: Size, isFull = false): Promise<Decoded> {
  const content = await readFile(file)
  const { LibRaw } = await (library ??= loadLibRaw())
  complaints.length = 0
  const raw = new LibRaw()
  try {
    raw.open(content, { ...(isFull ? FULL_SIZE : { halfSize: true }), useCameraWb: true, userFlip: 0 })
    const { data, width, height } = raw.imageData()
    if (complaints.length) throw new PictureProblem('damaged', complaints.join()) // the library fills gaps with anything
    const own = raw.metadata()
    const { orientation = 1 } = metadata ?? {}
    const pixels = { data: Buffer.from(data.buffer), width, height }
    return {
      pixels: shown ? await cutLike(shown, pixels) : pixels,
      rotation: [3, 6, 8].includes(orientation) ? orientation : 1,
      originalWidth: metadata?.width ?? own.width,
      originalHeight: metadata?.height ?? own.height,
      profile: Buffer.alloc(0),
      damaged: false,
    }
  } catch (error) {
    library = undefined // it may be short of memory from now on
    throw error instanceof PictureProblem ? error : new PictureProblem('damaged', 'It cannot be developed')
  } finally {
    raw.delete()
  }
}

/** Cuts off what a picture of another shape does not show of the same photograph. */
async function cutLike(shown: Size, pixels: Pixels): Promise<Pixels> {
  const part = partShown(pixels, shown)
  const isWhole = part.width === pixels.width && part.height === pixels.height
  return isWhole ? pixels : await toPixels(fromPixels(pixels).extract(part))
}

let library: ReturnType<typeof loadLibRaw> | undefined
