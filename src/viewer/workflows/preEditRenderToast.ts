/*
 * Turns the state of the styled render into a toast and a pair of analytics events. One observed
 * selector yields left, pending or done; pending opens the toast and remembers the start, and the
 * next other value closes it. Only a done that follows a remembered start reports a completion
 * with its duration.
 */
import { track } from '../../analytics/events/track.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { selectActiveImageStyleId } from '../../styles/select.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { selectIsMainPictureThere, selectStyledRenderPending } from '../select.ts'

const preEditRenderToastId = 'pre-edit-styled-render'

/** Shows a toast while the engine applies the style of the photograph on the screen. */
export function preEditRenderToastWorkflow(store: AppStore): void {
  let begun: { at: number; render: ReturnType<typeof renderOf> } | null = null
  observe(store, selectRender, render => {
    toast.clearToast(preEditRenderToastId)
    if (render === 'pending') {
      // Project, image and style are kept from the start, so the completion names the same render
      // even if another image is active by then.
      begun = { at: performance.now(), render: renderOf(store.getState()) }
      track('pre_edit_styled_render_started', begun.render)
      const options = { id: preEditRenderToastId, persistent: true, spinner: true }
      toast.info({ messageId: 'preEdit.viewer.renderingToast' }, options)
    } else {
      // After left there is no start to measure from, so a later done reports nothing.
      if (begun && render === 'done') {
        // From 1000.2 to 3450.9 this gives 2451.
        const duration_ms = Math.round(performance.now() - begun.at)
        track('pre_edit_styled_render_completed', { ...begun.render, duration_ms })
      }
      begun = null
    }
  })
}

/** Returns whether a style is still pending, or 'left' when no large picture is on the screen. */
function selectRender(state: RootState): 'left' | 'pending' | 'done' {
  if (!selectIsMainPictureThere(state)) return 'left'
  return selectStyledRenderPending(state) ? 'pending' : 'done'
}

const renderOf = (state: RootState) => ({
  project_id: selectActiveProjectId(state),
  image_id: selectActiveImageId(state),
  style_id: selectActiveImageStyleId(state) ?? null,
})
