import type { Point, Size } from '../../../core/geometry.ts'
import { mapPointToCropSpace } from '../../../images/model/crop.ts'
import type { Asset } from '../../../images/model/image.ts'

/** Converts a point in the rotated photograph to a point in its visible crop. */
export const inDisplayFrame = (point: Point, { crop, rotation }: Asset, storedSize: Size): Point =>
  crop ? mapPointToCropSpace(crop, point, storedSize, rotation ?? 0) : point
