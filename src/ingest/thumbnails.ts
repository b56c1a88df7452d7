import { pictures } from '../../platform/engine/contract.ts'
import { quorrinPreviewUrl, unstored } from '../clients/engine/address.ts'
import { createKeyedRequestQueue } from '../core/keyedRequestQueue.ts'
import { exifOrientationToDegrees } from '../images/model/rotation.ts'
import type { PictureFrame } from '../ui/pictures/previewState.ts'
import type { CardImage } from './model/cardImages.ts'

/**
 * The browser has six connections to the host of the large pictures. They are free, because nobody rates photographs
 * while these thumbnails load.
 */
const AT_ONCE = 6
const PATIENCE_MS = 30_000

/** Loads thumbnails of photographs that are still on their card, keyed by path and size. */
export const ingestThumbnailLoader = createKeyedRequestQueue(loadThumbnail, { atOnce: AT_ONCE, remembered: 200 })

/**
 * Part of the key. Cards of one camera have the same paths and file names, so all thumbnails are loaded again whenever
 * a drive is added or removed.
 */
let drives = 0
export const forgetThumbnails = () => void drives++
export const thumbnailKey = ({ path }: CardImage, size: number) => `${drives} ${size} ${path}`

async function loadThumbnail(_key: string, { path, types }: CardImage, size: number): Promise<PictureFrame | null> {
  const data = { type: 'asset' as const, id: '', attributes: { path } }
  const included = types.map(type => ({
    type: 'file' as const,
    id: '',
    attributes: { path: `${path}.${type}`, type },
  }))
  const address = quorrinPreviewUrl + pictures.ingestThumb({ data, included }, size)
  const answer = await fetch(address, { ...unstored, signal: AbortSignal.timeout(PATIENCE_MS) })
  if (!answer.ok) return null
  const image = await createImageBitmap(await answer.blob())
  return { image, rotation: exifOrientationToDegrees[Number(answer.headers.get('rotation'))] ?? 0 }
}
