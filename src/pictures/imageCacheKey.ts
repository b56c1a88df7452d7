import type { Size } from '../core/geometry.ts'
import type { Asset } from '../images/model/image.ts'
import type { CutOuts } from './model/closeUps.ts'

/** What decides how a picture looks. */
export interface PictureOf extends Pick<Asset, 'id' | 'resolutionKey' | 'rotation' | 'crop'> {
  /** The AI style that it is drawn in; none: as it was taken. */
  styleId?: string
  /** That the style draws with now. */
  modelId?: string
  /** Only these parts of it. */
  cutOuts?: CutOuts
}

/** In device pixels; `own`: each keeps all that it has. */
export type Room = Size | 'own'

/** Counts the screens that pictures were made for, each of which has its own colours. */
let screen = 0
export function countScreen(): void {
  screen++
}

/** Decoded pictures lie under these texts. */
export function imageCacheKey(picture: PictureOf, room: Room | null): string {
  const { id, resolutionKey, styleId = '', modelId = '', rotation, crop, cutOuts } = picture
  const cut = crop ? `${crop.left},${crop.top},${crop.right},${crop.bottom},${crop.angle}` : ''
  const key = [id, resolutionKey, styleId, rotation, cut, roomKey(room), screen, modelId].join(':')
  return cutOuts ? `${key}:${JSON.stringify(cutOuts)}` : key
}
export const imageOfKey = (key: string): string => key.slice(0, key.indexOf(':'))
/** Empty: as it was taken. */
export const styleOfKey = (key: string): string => key.split(':', 3)[2] ?? ''

/** The same picture in another room. */
export const keyInRoom = (key: string, former: Room, room: Room): string =>
  key.replace(`:${roomKey(former)}:`, `:${roomKey(room)}:`)

export const roomKey = (room: Room | null) => (room && room !== 'own' ? `${room.width}x${room.height}` : room)
