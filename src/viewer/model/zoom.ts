import type { Face } from '../../assessments/model/faces.ts'
import { faceRawCentre } from '../../assessments/model/faces.ts'
import type { Point, Rect, Size } from '../../core/geometry.ts'
import { mapPointToCropSpace, mapRectToCropSpace } from '../../images/model/crop.ts'
import type { Asset } from '../../images/model/image.ts'
import { getRotatedHotPoint } from '../../images/model/rotation.ts'
import type { ZoomState } from '../../images/viewer.ts'
import { contentOffset, panPixelsToRelative } from './panZoom.ts'

/** The scales to choose from. At 1, a pixel of the photograph is a pixel of the layout. */
export const zoomPresets: readonly number[] = [0.25, 0.5, 0.75, 1, 2, 3, 4, 8]

/** Empty space around the zoomed photograph, which shows that it ends there and not at the edge of the panel. */
const ZOOM_MARGIN = 15

/**
 * Returns the presets at which the photograph is larger than its panel, since zooming in must not make it smaller.
 * `photograph` is null until its size is known.
 */
export function offeredZoomPresets(photograph: Size | null, room: Size): readonly number[] {
  const offered = zoomPresets.filter(
    preset =>
      !photograph || photograph.width * preset > 1.05 * room.width || photograph.height * preset > 1.05 * room.height,
  )
  return offered.length ? offered : zoomPresets.slice(-1)
}

/**
 * Returns the chosen preset, or the smallest one offered if that is larger. The choice counts again on a larger
 * photograph.
 */
export const effectiveZoomPreset = (photograph: Size | null, room: Size, chosen: number): number =>
  Math.max(offeredZoomPresets(photograph, room)[0]!, chosen)

/** Returns the size of the zoomed photograph with its margin. */
export function zoomContent(photograph: Size, room: Size, chosen: number): Size {
  const scale = effectiveZoomPreset(photograph, room, chosen)
  return {
    width: photograph.width * scale + 2 * ZOOM_MARGIN,
    height: photograph.height * scale + 2 * ZOOM_MARGIN,
  }
}

/**
 * Returns the position that brings a point of the content to the middle. 0 shows the start of the content, 1 its end.
 */
export const panPositionForPoint = ({ x, y }: Point, room: Size, content: Size): Point =>
  panPixelsToRelative({ x: x * content.width, y: y * content.height }, content, room, true)

export interface PanPosition {
  /** The content's place, measured from the corner of the panel. */
  absolute: Rect
  /** 0.5 on an axis on which nothing is hidden. */
  relative: Point
}

function panPosition(at: Point, room: Size, content: Size): PanPosition {
  return {
    absolute: { ...contentOffset(at, room, content), ...content },
    relative: {
      x: content.width > room.width ? at.x : 0.5,
      y: content.height > room.height ? at.y : 0.5,
    },
  }
}

/** The properties of a photograph on which its view depends. */
export interface Viewed {
  image: Pick<Asset, 'crop' | 'rotation' | 'hotPoint'>
  size: Size
  storedSize: Size
  room: Size
}

/**
 * Returns where the zoomed photograph lies. `faces` are those that the target may name, in fractions of the uncropped
 * picture.
 */
export function zoomedPan(photograph: Viewed, target: ZoomState, preset: number, faces: readonly Face[]): PanPosition {
  const { size, room } = photograph
  const content = zoomContent(size, room, preset)
  if (target.type === 'manual') return panPosition(target, room, content)
  const point = followedPoint(photograph, target, faces) ?? { x: 0.5, y: 0.5 }
  return panPosition(panPositionForPoint(point, room, content), room, content)
}

export function withoutMargin({ absolute: { x, y, width, height } }: PanPosition): Rect {
  return {
    x: x + ZOOM_MARGIN,
    y: y + ZOOM_MARGIN,
    width: width - 2 * ZOOM_MARGIN,
    height: height - 2 * ZOOM_MARGIN,
  }
}

/** Returns the target's point in fractions of the photograph as shown, or undefined if it is not known. */
function followedPoint({ image, storedSize }: Viewed, target: ZoomState, faces: readonly Face[]): Point | undefined {
  const { crop } = image
  const rotation = image.rotation ?? 0
  if (target.type === 'face') {
    const face = faces.find(({ id }) => id === target.faceId)
    return face && faceRawCentre(crop ? mapRectToCropSpace(crop, face, storedSize, rotation) : face)
  }
  const hotPoint = target.type === 'hotPoint' ? getRotatedHotPoint(image) : undefined
  return hotPoint && crop ? mapPointToCropSpace(crop, hotPoint, storedSize, rotation) : hotPoint
}

/** Returns the faces that lie entirely in the crop, in fractions of the crop. */
export function facesInCrop(
  faces: readonly Face[],
  { image, storedSize }: Omit<Viewed, 'size' | 'room'>,
): readonly Face[] {
  const { crop, rotation } = image
  if (!crop) return faces
  return faces
    .map(face => mapRectToCropSpace(crop, face, storedSize, rotation ?? 0))
    .filter(({ raw: { xmin, xmax, ymin, ymax } }) => xmin >= 0 && ymin >= 0 && xmax <= 1 && ymax <= 1)
}

/** Returns the offered preset that is nearest to the scale, or the lower of two. */
export function nearestPreset(offered: readonly number[], scale: number): number {
  return offered.reduce((best, preset) => (Math.abs(preset - scale) < Math.abs(best - scale) ? preset : best))
}

/** Returns the step of the navigator's slider for a scale. Each step doubles the scale, and step 0 is 0.25. */
export const zoomToSliderValue = (scale: number): number => Math.log2(scale) + 2
export const sliderValueToZoom = (step: number): number => 2 ** (step - 2)
