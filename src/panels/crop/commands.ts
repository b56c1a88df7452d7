/*
 * Provides the command that toggles the crop panel, checking the store first and leaving the state
 * alone when cropping can't start.
 */
import { routes } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { selectCropPanelOpen, selectFinElementSelected, selectZoomActive } from '../../images/select.ts'
import { setCropPanelOpen, setZoomActive } from '../../images/viewer.ts'
import { goToView } from '../../viewer/goToView.ts'
import { endCropping } from './editing.ts'

/** Starts or ends cropping. Crops are made in the large picture, so the grid switches to it first. */
export function toggleCropMode(): void {
  const state = appStore.getState()
  if (selectFinElementSelected(state)) return
  // Closing is handled before the check for visible images, so an open panel can still be closed
  // when the filters hide everything.
  if (selectCropPanelOpen(state)) {
    endCropping('done')
    return
  }
  if (!selectHasVisibleImages(state)) return
  // The view is switched and zoom turned off before the panel opens, so cropping starts on the
  // unzoomed large picture.
  if (selectRoute(state) === routes.projectOpenGridView) goToView('loupe')
  if (selectZoomActive(state)) appStore.dispatch(setZoomActive(false))
  appStore.dispatch(setCropPanelOpen(true))
}

export const cropCommands = { TOGGLE_CROP_PANEL: toggleCropMode }
