import { routes } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import { selectHasVisibleImages } from '../filters/select.ts'
import type { Rotation } from '../images/model/image.ts'
import { selectActiveImage } from '../images/select.ts'
import type { LoadedImage } from '../pictures/model/view.ts'

/** Whether a large picture is on the screen. There is none when no photograph passes the filters. */
export function selectIsMainPictureThere(state: RootState): boolean {
  const route = selectRoute(state)
  const isLarge = route === routes.projectOpenLoupeView || route === routes.projectOpenScenesView
  return isLarge && selectHasVisibleImages(state)
}
export const selectMainPanelSize = ({ draw }: RootState) => draw.mainPanelSize
export const selectIsResizing = ({ draw }: RootState) => draw.isResizing
export const selectStyledRenderPending = ({ draw }: RootState) => draw.styledRenderPending
/** Returns what is known of the active image's picture, or null until something of it is visible. */
export const selectLoadedAsset = ({ draw, viewer }: RootState): LoadedImage | null =>
  draw.loadedAsset?.imageId === viewer.activeImageId ? draw.loadedAsset : null
export const selectActiveImageRotation = (state: RootState): Rotation =>
  selectActiveImage(state)?.rotation ?? selectLoadedAsset(state)?.rotation ?? 0
