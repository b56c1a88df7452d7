/** Fetches a picture, turns it upright and scales it to the size at which it will be shown: all that a key press must not wait for. */
import type { Rotation } from '../model/image.ts'
import { fitInside, rotationOfExif } from './geometry.ts'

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

async function decode(job: DecodeJob, signal: AbortSignal): Promise<DecodeAnswer> {
  const response = await fetch(job.url, { signal, priority: job.urgent ? 'high' : 'low' })
  if (response.status !== 200) return { id: job.id, status: response.status }
  const rotation = job.rotation ?? rotationOfExif(response.headers.get('rotation'))
  const stored = await createImageBitmap(await response.blob(), { imageOrientation: 'none' })
  const turned = rotation === 90 || rotation === 270
  const size = fitInside(turned ? stored.height : stored.width, turned ? stored.width : stored.height, job)
  const canvas = new OffscreenCanvas(size.width, size.height)
  const context = canvas.getContext('2d', { alpha: false })!
  context.imageSmoothingQuality = 'high'
  context.translate(size.width / 2, size.height / 2)
  context.rotate((rotation * Math.PI) / 180)
  const width = turned ? size.height : size.width
  const height = turned ? size.width : size.height
  context.drawImage(stored, -width / 2, -height / 2, width, height)
  stored.close()
  return { id: job.id, bitmap: canvas.transferToImageBitmap() }
}
