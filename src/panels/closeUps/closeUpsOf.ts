import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { useSelector } from 'react-redux'
import { onFaces, peekImageFaces } from '../../assessments/faces.ts'
import type { Face } from '../../assessments/model/faces.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import type { Asset } from '../../images/model/image.ts'
import { getRotatedHotPoint } from '../../images/model/rotation.ts'
import { hasFaces, selectActiveImageId } from '../../images/select.ts'
import type { PictureOf } from '../../pictures/imageCacheKey.ts'
import { MOST_FACES } from '../../pictures/model/closeUps.ts'
import { previews } from '../../pictures/stage.ts'
import { selectAddStyle, selectAddStyleForLargePicture } from '../../styles/select.ts'
import { facesInCrop } from '../../viewer/model/zoom.ts'

/** What the close-ups show: the main faces from left to right, or else the most important part of the photograph. */
export interface CloseUps {
  faces: readonly Face[]
  isOfKeyElement: boolean
  picture: PictureOf
}

/** The size assumed for a photograph that has not been decoded yet, to calculate its crop. */
const usualSize = { width: 3000, height: 2000 }

/** Returns null while it is unknown who is in the photograph. */
export function closeUpsOf(image: Asset, known: readonly Face[] | null, allowHotPoint: boolean): CloseUps | null {
  if (!known || !(known.length || hasFaces(image))) return null
  const storedSize = previews.getAny(image.id)?.storedSize ?? usualSize
  const kept = new Set(facesInCrop(known, { image, storedSize }).map(({ id }) => id))
  const faces = known
    .filter(({ id, isBackground }) => kept.has(id) && !isBackground)
    .sort((a, b) => a.raw.xmin - b.raw.xmin)
    .slice(0, MOST_FACES)
  const { x, y } = (allowHotPoint && getRotatedHotPoint(image)) || {}
  const point = faces.length || x === undefined || y === undefined ? null : { x, y }
  const cutOuts = { faces: faces.map(({ raw }) => raw), point, scale: devicePixelRatio }
  return { faces, isOfKeyElement: !!point, picture: { ...image, cutOuts } }
}

/** Applies the preset that the photographer is trying, so that the faces are shown with it too. */
export const selectCloselyInStyle = (state: RootState, image: Asset) =>
  (selectActiveImageId(state) === image.id ? selectAddStyleForLargePicture : selectAddStyle)(state)(image)

export const selectIsHotPointAllowed = (state: RootState) => selectIsFlagEnabled(state, 'saliencyCloseUps')

export function useCloseUpsOf(given: Asset): CloseUps | null {
  const image = useSelector((state: RootState) => selectCloselyInStyle(state, given))
  const allowHotPoint = useSelector(selectIsHotPointAllowed)
  const faces = useSyncExternalStore(
    onFaces,
    useCallback(() => peekImageFaces(image), [image]),
  )
  return useMemo(() => closeUpsOf(image, faces, allowHotPoint), [image, faces, allowHotPoint])
}
