import { useSelector } from 'react-redux'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { selectInStyle, selectThumbnailInStyle } from './select.ts'

/** Returns the photograph together with the style that its picture is drawn in. */
export const useInStyle = (image: Asset) => useSelector((state: RootState) => selectInStyle(state)(image))
/** Does the same as `useInStyle`, for thumbnails. */
export const useThumbnailInStyle = (image: Asset) =>
  useSelector((state: RootState) => selectThumbnailInStyle(state)(image))
