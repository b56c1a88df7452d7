import { readFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import type { Engine } from './engine.ts'
import { findImage, type ImageRow, rotationOf } from './images.ts'
import type { PictureFindings } from './pictures/types.ts'
import { Refusal } from './refusal.ts'
import { route } from './router.ts'
import { sourceOf } from './scan/scan.ts'

export const pictureRoutes = [
  route('thumb', 'GET', '/assets/:asset/thumb'),
  route('preview', 'GET', '/projects/:project/assets/:asset/preview'),
]
export interface PictureRequest {
  name: 'thumb' | 'preview'
  params: { asset: string; project?: string }
  query: { style_id?: string; _active?: boolean }
}

/** Long edges of the first pictures, shown until the analysed ones are there. */
const FIRST_SIZES = { thumb: 256, preview: 2048 }

/** Pictures as they are stored, with their orientation beside them: the page turns them. */
export async function servePicture(engine: Engine, { name, params }: PictureRequest, response: ServerResponse) {
  const image = findImage(engine.database, params.asset)
  if (!image) throw new Refusal(404, 'This image does not exist')
  const made = await readFile(engine.previews.files(image.project, image.id)[name]).catch(() => undefined)
  if (made) {
    const { originalWidth, originalHeight } = JSON.parse(image.findings ?? '{}') as Partial<PictureFindings>
    return send(response, made, headersOf(image, rotationOf(image), originalWidth, originalHeight))
  }
  if (name === 'preview') engine.workshop.prefer([image.id])
  const source = sourceOf(engine.projects.get(image.project), image)
  const first = await engine.workshop.quick(source, FIRST_SIZES[name], () => !response.destroyed)
  if (!first) return void response.destroy()
  if (!('jpeg' in first)) throw new Refusal(404, 'This image has no picture', { detail: first.detail })
  send(
    response,
    first.jpeg,
    headersOf(image, image.turned ?? first.rotation, first.originalWidth, first.originalHeight),
  )
}

function headersOf(_image: ImageRow, rotation: number | null, width = 0, height = 0): Record<string, string> {
  return {
    rotation: String(rotation ?? 1),
    ...(width && height && { 'original-width': String(width), 'original-height': String(height) }),
  }
}

function send(response: ServerResponse, jpeg: Uint8Array, headers: Record<string, string>): void {
  response
    .writeHead(200, {
      'Content-Type': 'image/jpeg',
      'Content-Length': jpeg.byteLength,
      'Cache-Control': 'no-store',
      ...headers,
    })
    .end(jpeg)
}
