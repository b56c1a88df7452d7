/*
 * Builds the events for the close-ups, info and pre-edit panels from the state, and returns them
 * for the caller to send. The close-ups events share one rule for naming the panel's mode, which
 * depends on the faces of the active image.
 */
import { selectActiveImageFaces, selectForegroundFaces } from '../../assessments/faces.ts'
import type { Face } from '../../assessments/model/faces.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage, selectCloseUpsPanelMode } from '../../images/select.ts'
import type { ViewerState } from '../../images/viewer.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'

/** Events about opening and closing panels beside the photographs. */

type PanelMode = ViewerState['chosenCloseUpsPanelMode']

/**
 * Pan wins over faces. In other modes, null and an empty list both give 'cutout', and one face is
 * enough for 'faces'.
 */
export const closeUpsPanelModeForAnalytics = (mode: PanelMode, faces: readonly Face[] | null) =>
  mode === 'pan' ? 'pan' : faces?.length ? 'faces' : 'cutout'

/**
 * Sizes come in as fractions and go out as percentages: a width of 0.25 becomes 25.
 */
export const facesAsElements = (faces: readonly Face[]) =>
  faces.map(({ id, width, height }) => ({
    element_id: id,
    element_type: 'face',
    bounding_box_width_pct: 100 * width,
    bounding_box_height_pct: 100 * height,
  }))

/**
 * Two lists are at work: the mode and the count use the detected faces, the ids and elements just
 * the foreground ones. With five detected and two in front, the count is 5 with two ids.
 */
export function closeUpsEvent(state: RootState, isOpen: boolean, trigger: string, zoomLevel = 1): AnalyticsEvent {
  const faces = selectActiveImageFaces(state)
  const foreground = selectForegroundFaces(state) ?? []
  return {
    topic: 'close_ups',
    data: {
      ...selectAnalyticsProjectContext(state),
      panel_open: isOpen,
      panel_mode: closeUpsPanelModeForAnalytics(selectCloseUpsPanelMode(state), faces),
      face_ids: foreground.map(({ id }) => id),
      trigger,
      zoom_level: zoomLevel,
      detected_faces_count: faces?.length ?? 0,
      elements: facesAsElements(foreground),
    },
  }
}

/**
 * The mode comes from the caller, so the event does not depend on whether the state already holds
 * the new one.
 */
export const setCloseUpsPanelModeEvent = (state: RootState, mode: PanelMode): AnalyticsEvent => ({
  topic: 'set_close_ups_panel_mode',
  data: { trigger: 'menu_click', mode: closeUpsPanelModeForAnalytics(mode, selectActiveImageFaces(state)) },
})

/**
 * Without an active image the event is still built, with both ids undefined.
 */
const sidePanelEvent =
  (topic: 'info_panel' | 'pre_edit_panel') =>
  (state: RootState, isVisible: boolean, trigger: string): AnalyticsEvent => {
    const image = selectActiveImage(state)
    return { topic, data: { panel_visible: isVisible, trigger, image_id: image?.id, scene_id: image?.sceneId } }
  }
export const infoPanelEvent = sidePanelEvent('info_panel')
export const preEditPanelEvent = sidePanelEvent('pre_edit_panel')
