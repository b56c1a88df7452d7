import { readFile } from 'node:fs/promises'
import type { PictureSource } from '../types.ts'
import { complaints, loadLibRaw } from './libraw.ts'
import type { Decoded } from './pixels.ts'
import { PictureProblem } from './problem.ts'

/**
 * Develops a RAW file from the sensor's data, at half its size: sharper than any preview. That takes a second and up to
 * half a gigabyte, so only one runs at a time. It needs a thread of its own; see `loadLibRaw`.
 */
export async function developSensor({ file, metadata }: PictureSource): Promise<Decoded> {
  const content = await readFile(file)
  const { LibRaw } = await (library ??= loadLibRaw())
  complaints.length = 0
  const raw = new LibRaw()
  try {
    raw.open(content, { halfSize: true, useCameraWb: true, userFlip: 0 })
    const { data, width, height } = raw.imageData()
    if (complaints.length) throw new PictureProblem('damaged', complaints.join()) // the library fills gaps with anything
    const own = raw.metadata()
    const { orientation = 1 } = metadata ?? {}
    return {
      pixels: { data: Buffer.from(data), width, height },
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

let library: ReturnType<typeof loadLibRaw> | undefined
