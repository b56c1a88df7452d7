import type { Size } from '../core/geometry.ts'
import type { Asset } from '../images/model/image.ts'
import type { CutOuts } from './model/closeUps.ts'

/** Everything that decides how a picture looks. */
export interface PictureOf extends Pick<Asset, 'id' | 'resolutionKey' | 'rotation' | 'crop'> {
  /** The AI preset in which the picture is drawn; without it, the photograph as it was taken. */
  styleId?: string
  /** The model that the preset now draws with. */
  modelId?: string
  /** Shows only these parts of the photograph. */
  cutOuts?: CutOuts
}

/** The available room in device pixels. With `own`, each picture keeps all its pixels. */
export type Room = Size | 'own'

/** Counts the screens that pictures were made for, since each has its own colours. */
let screen = 0
export function countScreen(): void {
  screen++
}

/** Returns the key under which a decoded picture is kept. */
export function imageCacheKey(picture: PictureOf, room: Room | null): string {
  const { id, resolutionKey, styleId = '', modelId = '', rotation, crop, cutOuts } = picture
  const cut = crop ? `${crop.left},${crop.top},${crop.right},${crop.bottom},${crop.angle}` : ''
  const key = [id, resolutionKey, styleId, rotation, cut, roomKey(room), screen, modelId].join(':')
  return cutOuts ? `${key}:${JSON.stringify(cutOuts)}` : key
}
export const imageOfKey = (key: string): string => key.slice(0, key.indexOf(':'))
/** Returns the AI preset of a key, or an empty text for the photograph as it was taken. */
export const styleOfKey = (key: string): string => key.split(':', 3)[2] ?? ''

/** Returns the key of the same picture in another room. */
export const keyInRoom = (key: string, former: Room, room: Room): string =>
  key.replace(`:${roomKey(former)}:`, `:${roomKey(room)}:`)

export const roomKey = (room: Room | null) => (room && room !== 'own' ? `${room.width}x${room.height}` : room)
