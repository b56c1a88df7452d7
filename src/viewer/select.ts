import type { RootState } from '../core/store.ts'
import type { LoadedPicture } from './state.ts'

export const selectMainPanelSize = ({ draw }: RootState) => draw.mainPanelSize
export const selectIsResizing = ({ draw }: RootState) => draw.isResizing
export const selectStyledRenderPending = ({ draw }: RootState) => draw.styledRenderPending
/** What is known of the active image's picture; null until something of it can be seen. */
export const selectLoadedAsset = ({ draw, viewer }: RootState): LoadedPicture | null =>
  draw.loadedAsset?.imageId === viewer.activeImageId ? draw.loadedAsset : null
export const selectIsThumbLoaded = (state: RootState) => selectLoadedAsset(state)?.type === 'thumb'
