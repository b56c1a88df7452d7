import type { Size } from '../core/geometry.ts'
import type { Asset } from '../images/model/image.ts'

/** What decides how a picture looks. */
export interface PictureOf extends Pick<Asset, 'id' | 'resolutionKey' | 'rotation' | 'crop'> {
  /** The AI style that it is drawn in; none: as it was taken. */
  styleId?: string
  /** That the style draws with now. It is no part of the key: what the former one drew stays until it has to make room. */
  modelId?: string
}

/** In device pixels; `own`: each keeps all that it has. */
export type Room = Size | 'own'

/** Decoded pictures lie under these texts. */
export function pictureKey({ id, resolutionKey, styleId = '', rotation, crop }: PictureOf, room: Room | null): string {
  const cut = crop ? `${crop.left},${crop.top},${crop.right},${crop.bottom},${crop.angle}` : ''
  return [id, resolutionKey, styleId, rotation, cut, roomKey(room)].join(':')
}
export const imageOfKey = (key: string): string => key.slice(0, key.indexOf(':'))

export const roomKey = (room: Room | null) => (room && room !== 'own' ? `${room.width}x${room.height}` : room)
