import { unstored } from '../../clients/engine/address.ts'
import { readThumbnailPack } from '../../clients/engine/thumbnailPack.ts'

/**
 * Combines the pictures that stand for a folder into one, because six pictures in each tile would slow down scrolling.
 */
export interface CoverJob {
  id: number
  url: string
  body: object
  /** The number of device pixels for each pixel of the page. */
  scale: number
}
export interface Cover {
  id: number
  /** Null when there is none. */
  bitmap: ImageBitmap | null
}

const WIDTH = 384
const HEIGHT = 192
/** The numbers of columns and rows, keyed by the number of pictures. */
const layouts: Record<number, [columns: number, rows: number]> = { 1: [1, 1], 6: [3, 2] }
const PATIENCE_MS = 60_000

addEventListener('message', async ({ data: { id, ...job } }: MessageEvent<CoverJob>) => {
  const bitmap = await make(job).catch(() => null)
  postMessage({ id, bitmap } satisfies Cover, { transfer: bitmap ? [bitmap] : [] })
})

async function make({ url, body, scale }: Omit<CoverJob, 'id'>): Promise<ImageBitmap | null> {
  const response = await fetch(url, {
    ...unstored,
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(PATIENCE_MS),
    priority: 'low',
  })
  const pictures = response.ok ? readThumbnailPack(await response.bytes()) : []
  const layout = layouts[pictures.length]
  if (!layout) return null
  const canvas = new OffscreenCanvas(WIDTH * scale, HEIGHT * scale)
  const context = canvas.getContext('2d', { alpha: false })!
  const [columns, rows] = layout
  const cell = { width: canvas.width / columns, height: canvas.height / rows }
  const decoded = await Promise.all(pictures.map(picture => createImageBitmap(picture).catch(() => null)))
  decoded.forEach((picture, position) => {
    if (!picture) return
    const [x, y] = [(position % columns) * cell.width, Math.floor(position / columns) * cell.height]
    fill(context, picture, { x, y, ...cell })
    picture.close()
  })
  return canvas.transferToImageBitmap()
}

/** Crops the picture to fill its place. It keeps more of the top, because faces are seldom at the bottom. */
function fill(
  context: OffscreenCanvasRenderingContext2D,
  picture: ImageBitmap,
  { x, y, width, height }: { x: number; y: number; width: number; height: number },
): void {
  const scale = Math.max(width / picture.width, height / picture.height)
  const [cutWidth, cutHeight] = [width / scale, height / scale]
  const left = (picture.width - cutWidth) / 2
  const top = (picture.height - cutHeight) * 0.4
  context.drawImage(picture, left, top, cutWidth, cutHeight, x, y, width, height)
}
