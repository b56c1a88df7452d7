/** Fetches a picture, turns it upright and scales it to the size at which it will be shown: all that a key press must not wait for. */
import type { Rotation } from '../../images/model/image.ts'
import { fitInside, rotationOfExif, turnJpeg } from './geometry.ts'

export interface DecodeJob {
  id: number
  url: string
  /** The room it has, in device pixels. */
  width: number
  height: number
  /** The image record's; unknown until its metadata is read, then the engine's answer tells. */
  rotation: Rotation | null
  urgent: boolean
}
export type DecodeAnswer = { id: number; bitmap: ImageBitmap } | { id: number; status: number }

const running = new Map<number, AbortController>()

addEventListener('message', async ({ data }: MessageEvent<DecodeJob | { cancel: number }>) => {
  if ('cancel' in data) return running.get(data.cancel)?.abort()
  const controller = new AbortController()
  running.set(data.id, controller)
  try {
    const answer = await decode(data, controller.signal)
    postMessage(answer, { transfer: 'bitmap' in answer ? [answer.bitmap] : [] })
  } catch {
    postMessage({ id: data.id, status: 0 } satisfies DecodeAnswer)
  } finally {
    running.delete(data.id)
  }
})

/**
 * No canvas turns or scales it: here in a worker, a canvas waits until the page's own thread has time, for seconds while
 * keys are held down.
 */
async function decode(job: DecodeJob, signal: AbortSignal): Promise<DecodeAnswer> {
  const response = await fetch(job.url, { signal, priority: job.urgent ? 'high' : 'low' })
  if (response.status !== 200) return { id: job.id, status: response.status }
  const rotation = job.rotation ?? rotationOfExif(response.headers.get('rotation'))
  const upright = await createImageBitmap(turnJpeg(await response.blob(), rotation))
  const { width, height } = fitInside(upright.width, upright.height, job)
  // The best way to enlarge leaves jagged edges in pictures that become much smaller.
  const resizeQuality = width * 1.5 < upright.width ? 'medium' : 'high'
  const bitmap = await createImageBitmap(upright, { resizeWidth: width, resizeHeight: height, resizeQuality })
  upright.close()
  return { id: job.id, bitmap }
}
