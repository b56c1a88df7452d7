import { availableParallelism } from 'node:os'
import { Piscina } from 'piscina'
import { isHeic } from './read/extension.ts'
import { addProfile } from './read/jpeg.ts'
import { decode, fromPixels } from './read/pixels.ts'
import { toNoPicture } from './read/problem.ts'
import type { NoPicture, PictureFindings, PictureJob, PictureSource, QuickPicture } from './types.ts'

/** Makes the preview and thumbnail files and finds all that the picture shows. Give a few jobs at a time: they queue. */
export async function analysePicture(job: PictureJob): Promise<PictureFindings | NoPicture> {
  return inWorker('analysePicture', job)
}

/**
 * The fast first picture, for what the user looks at now; no worker has to be free. Its long edge has about `size`
 * pixels or more; with a size of 0 the camera's smallest thumbnail will do.
 */
export async function quickPicture(source: PictureSource, size = 1024): Promise<QuickPicture | NoPicture> {
  // The decoder of these files would hold up the thread.
  if (isHeic(source.file)) return inWorker('quickPicture', { source, size })
  return makeQuickPicture(source, size)
}

export async function closeWorkers(): Promise<void> {
  await pool?.destroy()
  pool = undefined
}

let pool: Piscina | undefined

async function inWorker(name: string, task: unknown) {
  try {
    pool ??= new Piscina({
      filename: new URL('./worker.ts', import.meta.url).href,
      minThreads: 1,
      maxThreads: availableParallelism(),
      idleTimeout: 60_000,
    })
    return await pool.run(task, { name })
  } catch (error) {
    return toNoPicture(error)
  }
}

/** For this folder only: `quickPicture` chooses where it runs. */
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
