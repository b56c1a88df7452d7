/*
 * Reports zoom and zen mode actions through one function whose topic decides which data the
 * compiler demands. The project context is added from the state that the tracker passes to the
 * callback, so callers supply only the details of the action.
 */
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'

/** How a zoom came about. */
export type ZoomTrigger = 'key_press' | 'menu_click' | 'click' | 'adhoc' | 'image_navigation' | 'toolbar'

interface ZoomEvents {
  zoom_mode: { zoom_mode: boolean; trigger: ZoomTrigger }
  set_zoomed_face: { face_id: string; trigger: ZoomTrigger }
  set_zoomed_hot_point: { trigger: ZoomTrigger }
  next_active_face: { face_id: string; direction: 'next' | 'previous'; trigger: ZoomTrigger }
  set_zoom_preset: { old_preset: number; new_preset: number; trigger: 'toolbar' }
  increase_zoom_preset: { old_preset: number; new_preset: number; trigger: ZoomTrigger }
  decrease_zoom_preset: { old_preset: number; new_preset: number; trigger: ZoomTrigger }
  zen_mode_opened: {}
  zen_mode_closed: { trigger: string }
}

export function trackZoom<Topic extends keyof ZoomEvents>(topic: Topic, data: ZoomEvents[Topic]): void {
  // The data is spread last, so a field of the same name would replace the one from the context.
  trackAnalyticsEvent(state => ({ topic, data: { ...selectAnalyticsProjectContext(state), ...(data as object) } }))
}
