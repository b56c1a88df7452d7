import { addProfile } from './read/jpeg.ts'
import { decode, fromPixels } from './read/pixels.ts'
import { toNoPicture } from './read/problem.ts'
import type { NoPicture, PictureSource, QuickPicture } from './types.ts'

/** Makes the picture in the process that calls this: `quickPicture` chooses which one that is. */
export async function makeQuickPicture(source: PictureSource, size: number): Promise<QuickPicture | NoPicture> {
  try {
    const sizeFor = (own: { width: number; height: number }) => {
      const scale = Math.min(1, Math.max(size, 160) / Math.max(own.width, own.height))
      return { width: Math.max(1, Math.round(own.width * scale)), height: Math.max(1, Math.round(own.height * scale)) }
    }
    const { pixels, profile, rotation, originalWidth, originalHeight } = await decode(source, size, sizeFor)
    const jpeg = addProfile(await fromPixels(pixels).jpeg({ quality: 80, optimiseCoding: false }).toBuffer(), profile)
    return { jpeg, rotation, originalWidth, originalHeight }
  } catch (error) {
    return toNoPicture(error)
  }
}
