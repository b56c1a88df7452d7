import { useSelector } from 'react-redux'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { selectInStyle, selectThumbnailInStyle } from './select.ts'

/** A photograph with the style that its picture is to be drawn in, for views that show one. */
export const useInStyle = (image: Asset) => useSelector((state: RootState) => selectInStyle(state)(image))
/** The same for small ones. */
export const useThumbnailInStyle = (image: Asset) =>
  useSelector((state: RootState) => selectThumbnailInStyle(state)(image))
