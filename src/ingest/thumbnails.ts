import { pictures } from '../../platform/engine/contract.ts'
import { quorrinPreviewUrl, unstored } from '../clients/engine/address.ts'
import { createKeyedRequestQueue } from '../core/keyedRequestQueue.ts'
import { exifOrientationToDegrees } from '../images/model/rotation.ts'
import type { PictureFrame } from '../ui/pictures/previewState.ts'
import type { CardImage } from './model/cardImages.ts'

/** The browser has six connections to the host of large pictures, and nobody rates while these come. */
const AT_ONCE = 6
const PATIENCE_MS = 30_000

/** By path and size: small pictures of photographs that are still on their card. */
export const ingestThumbnailLoader = createKeyedRequestQueue(loadThumbnail, { atOnce: AT_ONCE, remembered: 200 })

/** Cards of one camera have the same place and names: each time a drive comes or goes, all are asked for anew. */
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
