import { useSelector } from 'react-redux'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { selectAddStyle, selectAddStyleForThumbnails } from './select.ts'

/** Returns the photograph together with the style that its picture is drawn in. */
export const useStyledImage = (image: Asset) => useSelector((state: RootState) => selectAddStyle(state)(image))
/** Does the same as `useStyledImage`, for thumbnails. */
export const useStyledThumbnail = (image: Asset) =>
  useSelector((state: RootState) => selectAddStyleForThumbnails(state)(image))
