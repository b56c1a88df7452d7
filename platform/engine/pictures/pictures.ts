import { readFile } from 'node:fs/promises'
import { TaskProcess } from '../../taskProcess.ts'
import { inTurn } from '../turns.ts'
import type { Seen } from './find/lightSeen.ts'
import type { PictureTasks } from './process.ts'
import { makeQuickPicture } from './quick.ts'
import { holdsHeic } from './read/heic.ts'
import { addProfile, hideExif } from './read/jpeg.ts'
import type { Size } from './read/pixels.ts'
import { toNoPicture } from './read/problem.ts'
import { readSource } from './read/source.ts'
import type { NoPicture, PictureFindings, PictureJob, PictureSource, QuickPicture, StoredPicture } from './types.ts'
import type * as worker from './worker.ts'

/**
 * Makes the preview and the thumbnail and finds all that the picture shows. Jobs queue, so pass only a few at a time.
 */
export async function analysePicture(job: PictureJob): Promise<PictureFindings | NoPicture> {
  const found = await inWorker('analysePicture', job)
  if (found.problem !== 'no embedded picture') return found
  const developed = await inWorker('analyseDeveloped', job, 'developing')
  return developed.problem ? found : developed
}

/** Whether faces can be found on this machine; see `models.ts`. */
export const canFindFaces = async (): Promise<boolean> => (await inWorker('canFindFaces', null)) === true

/** Makes sharp pictures of a RAW file that holds only a small one, and returns the size of the preview. */
export async function developPictures(job: PictureJob): Promise<Size | NoPicture> {
  return inWorker('developPictures', job, 'developing')
}

/**
 * Develops a RAW file that holds only a small picture in full size. For 24 megapixels, that takes two seconds and half a
 * gigabyte.
 */
export const developFull = (source: PictureSource): Promise<QuickPicture | NoPicture> =>
  inWorker('developFull', source, 'developingInFull')

/**
 * Makes a first picture quickly, for what the user looks at now: no worker has to be free. Its long edge has about
 * `size` pixels or more; with a size of 0 the camera's smallest thumbnail will do.
 */
export async function quickPicture(source: PictureSource, size = 1024): Promise<QuickPicture | NoPicture> {
  // The decoder of HEIC files would block this thread.
  if (await holdsHeic(source.file)) return inWorker('quickPicture', { source, size })
  return makeQuickPicture(source, size)
}

/** Measures the light of a photograph in the smallest picture that its file holds. */
export const measureLight = (source: PictureSource): Promise<Seen | NoPicture> => inWorker('measureLight', source)

/**
 * Returns the largest picture in the file as it is, since making a new one would take a second. If the answer has no
 * `picture`, it cannot be shown like that, and `quickPicture` has to make one.
 */
export async function storedPicture(source: PictureSource): Promise<StoredPicture | NoPicture> {
  const { width = 0, height = 0 } = source.metadata ?? {}
  if (await holdsHeic(source.file)) return { longEdge: Math.max(width, height) || Number.POSITIVE_INFINITY }
  try {
    const { jpeg, head, missingProfile, damaged, orientation, ...own } = await readSource(
      source,
      Number.POSITIVE_INFINITY,
    )
    const longEdge = Math.max(head.width, head.height)
    // Only our own decoders show what is left of a damaged picture.
    if (damaged || ![1, 3, 6, 8].includes(orientation)) return { longEdge }
    const data = typeof jpeg === 'string' ? await readFile(jpeg) : jpeg
    if (data.readUInt16BE() !== 0xffd8) return { longEdge }
    hideExif(data)
    const whole = addProfile(data, missingProfile)
    const picture = { jpeg: whole, rotation: orientation, originalWidth: own.width, originalHeight: own.height }
    return { longEdge, picture }
  } catch (error) {
    return toNoPicture(error)
  }
}

const newProcess = () =>
  new TaskProcess<PictureTasks>(new URL('./process.ts', import.meta.url), {
    UV_THREADPOOL_SIZE: process.env.UV_THREADPOOL_SIZE ?? '16',
  })
type Task = keyof typeof worker

/** Analyses photographs in another process: this one would keep most of the memory, a gigabyte after a large shoot. */
const beside = newProcess()

/**
 * If that process ends, because the system is short of memory or a file crashes its decoder, all that it had in hand is
 * repeated here once. Each task is alone in its process then, so that a bad file costs no other.
 */
const alone = new Map<Task, TaskProcess<PictureTasks>>()

async function inWorker<Name extends Task>(
  name: Name,
  task: Parameters<(typeof worker)[Name]>[0],
  kind: 'looking' | 'developing' | 'developingInFull' = 'looking',
): Promise<Awaited<ReturnType<(typeof worker)[Name]>> | NoPicture> {
  const runIn = (process: TaskProcess<PictureTasks>) => process.run('work', kind, name, task)
  const repeat = () => runIn(alone.get(name) ?? alone.set(name, newProcess()).get(name)!)
  // Problems with a photograph are answers, not errors.
  const answer = runIn(beside).catch(() => inTurn(`repeat ${name}`, repeat))
  return (await answer.catch(toNoPicture)) as Awaited<ReturnType<(typeof worker)[Name]>>
}
