import type { Rect, Size } from '../../core/geometry.ts'
import type { Asset, Rotation } from '../../images/model/image.ts'

/** What a view must know of a photograph to place it. */
export interface Photograph {
  image: Asset
  /**
   * The size of the photograph as it is shown, cropped and turned, in its own pixels. It is known before they are
   * there.
   */
  size: Size
  /** The size of the whole photograph as the file holds it. */
  storedSize: Size
  /** The size of the panel in layout pixels. */
  room: Size
}

/** The picture of a photograph that can now be seen on the stage. */
export interface LoadedImage {
  imageId: string
  /** `full` has every pixel of the photograph. */
  type: 'thumb' | 'preview' | 'full'
  /** The size of the photograph as it is shown, cropped and turned, in its own pixels. */
  size: Size
  /** The size of the whole photograph as the file holds it. */
  storedSize: Size
  /**
   * The turn from the file's picture to the photograph as it is shown. The file may say it before the photograph's
   * record does.
   */
  rotation: Rotation
  /** Whether a sharper picture for this view is on its way. */
  awaitsBetter: boolean
}

/**
 * Returns where the photograph lies on the panel, in layout pixels; it may extend beyond the edges. Null means as large
 * as it fits. A key press calls this before the store knows of the next photograph, so it must be quick and change
 * nothing.
 */
export type View = (photograph: Photograph) => Rect | null

/** Returns the largest rectangle of this shape, in the middle of the room. */
export function fitRect(size: Size, room: Size): Rect {
  const scale = Math.min(room.width / size.width, room.height / size.height)
  const [width, height] = [size.width * scale, size.height * scale]
  return { x: (room.width - width) / 2, y: (room.height - height) / 2, width, height }
}

/** Returns the part of a photograph that its panel shows, in fractions of the photograph. */
export function visiblePart({ x, y, width, height }: Rect, room: Size): Rect {
  const along = (start: number, length: number, whole: number) => {
    const from = Math.max(0, -start / length)
    return { from, length: Math.min(1, (whole - start) / length) - from }
  }
  const across = along(x, width, room.width)
  const down = along(y, height, room.height)
  return { x: across.from, y: down.from, width: across.length, height: down.length }
}
