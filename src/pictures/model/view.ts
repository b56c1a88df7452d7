import type { Rect, Size } from '../../core/geometry.ts'
import type { Asset, Rotation } from '../../images/model/image.ts'

/** What a view must know of a photograph to find its place. */
export interface Photograph {
  image: Asset
  /** Of the photograph as it is shown, cropped and turned, in its own pixels: known before they are there. */
  size: Size
  /** Of the whole photograph as the file holds it. */
  storedSize: Size
  /** The room on the panel, in layout pixels. */
  room: Size
}

/** What can be seen of a photograph on the stage. */
export interface LoadedImage {
  imageId: string
  /** `full` has each pixel of the photograph. */
  type: 'thumb' | 'preview' | 'full'
  /** Of the photograph as it is shown, cropped and turned, in its own pixels. */
  size: Size
  /** Of the whole photograph as the file holds it. */
  storedSize: Size
  /** From there to the photograph as it is shown: the file may tell it before its record does. */
  rotation: Rotation
  /** A sharper picture for this view is on its way. */
  awaitsBetter: boolean
}

/**
 * Where the photograph lies on the panel, in layout pixels: it may hang over the edges. Null: as large as it fits. A key
 * press asks this before the store knows of the next photograph, so it must be quick and change nothing.
 */
export type View = (photograph: Photograph) => Rect | null

/** The largest rectangle of this shape, in the middle of the room. */
export function fitRect(size: Size, room: Size): Rect {
  const scale = Math.min(room.width / size.width, room.height / size.height)
  const [width, height] = [size.width * scale, size.height * scale]
  return { x: (room.width - width) / 2, y: (room.height - height) / 2, width, height }
}

/** The part of a photograph that its panel shows, in fractions of the photograph. */
export function visiblePart({ x, y, width, height }: Rect, room: Size): Rect {
  const along = (start: number, length: number, whole: number) => {
    const from = Math.max(0, -start / length)
    return { from, length: Math.min(1, (whole - start) / length) - from }
  }
  const across = along(x, width, room.width)
  const down = along(y, height, room.height)
  return { x: across.from, y: down.from, width: across.length, height: down.length }
}
