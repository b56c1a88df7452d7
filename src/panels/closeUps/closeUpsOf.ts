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
import { selectActiveInStyle, selectInStyle } from '../../styles/select.ts'
import { facesInCrop } from '../../viewer/model/zoom.ts'

/** What is seen close up of a photograph: those whom it is about, from left to right, else what matters most in it. */
export interface CloseUps {
  faces: readonly Face[]
  isOfKeyElement: boolean
  picture: PictureOf
}

/** Until a photograph has been decoded, its crop is taken for one of this shape. */
const usualSize = { width: 3000, height: 2000 }

/** Null as long as nobody knows who is on it. */
export function closeUpsOf(image: Asset, known: readonly Face[] | null, allowHotPoint: boolean): CloseUps | null {
  if (!known || !(known.length || hasFaces(image))) return null
  const storedSize = previews.standIn(image.id)?.storedSize ?? usualSize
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

/** Whoever tries a style sees the faces in it too. */
export const selectCloselyInStyle = (state: RootState, image: Asset) =>
  (selectActiveImageId(state) === image.id ? selectActiveInStyle : selectInStyle)(state)(image)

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
