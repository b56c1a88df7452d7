import {
  closeUpsEvent,
  infoPanelEvent,
  preEditPanelEvent,
  setCloseUpsPanelModeEvent,
} from '../analytics/events/panels.ts'
import { trackInProject } from '../analytics/events/track.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appStore } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import {
  selectCloseUpsPanelOpen,
  selectInfoPanelOpen,
  selectPreEditPanelOpen,
  selectZoomActive,
} from '../images/select.ts'
import {
  setChosenCloseUpsPanelMode,
  setCloseUpsPanelOpen,
  setInfoPanelOpen,
  setPreEditPanelOpen,
  setZoomActive,
  type ViewerState,
} from '../images/viewer.ts'

// Opens and closes the panels beside the photographs, for buttons and commands.

export function toggleInfoPanel(trigger: string): void {
  const isOpen = !selectInfoPanelOpen(appStore.getState())
  appStore.dispatch(setInfoPanelOpen(isOpen))
  trackAnalyticsEvent(infoPanelEvent, isOpen, trigger)
}

export function togglePreEditPanel(trigger: string): void {
  const state = appStore.getState()
  if (!selectIsFlagEnabled(state, 'prototypePreEditPanel')) return
  const isOpen = !selectPreEditPanelOpen(state)
  appStore.dispatch(setPreEditPanelOpen(isOpen))
  trackAnalyticsEvent(preEditPanelEvent, isOpen, trigger)
}

/** Opens or closes the close-ups, and ends the zoom: faces are enlarged either in the panel or in the photograph. */
export function toggleCloseUpsPanel(trigger: string): void {
  const state = appStore.getState()
  if (selectZoomActive(state)) {
    appStore.dispatch(setZoomActive(false))
    trackInProject('zoom_mode', { zoom_mode: false, trigger: 'adhoc' })
  }
  const isOpen = !selectCloseUpsPanelOpen(state)
  appStore.dispatch(setCloseUpsPanelOpen(isOpen))
  trackAnalyticsEvent(closeUpsEvent, isOpen, trigger)
}

export function setCloseUpsPanelMode(mode: ViewerState['chosenCloseUpsPanelMode'], trigger: string): void {
  appStore.dispatch(setChosenCloseUpsPanelMode(mode))
  trackAnalyticsEvent(setCloseUpsPanelModeEvent, mode)
  trackAnalyticsEvent(closeUpsEvent, true, trigger)
}
