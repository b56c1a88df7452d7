import { dequal } from 'dequal'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { stage } from '../../pictures/stage.ts'
import { selectAddStyleForThumbnails } from '../../styles/select.ts'
import { prepareThumbnails } from '../lookAhead.ts'
import { drawn } from '../state.ts'

/** A style that is ready sooner needs no notice. */
const AT_ONCE_MS = 300
/** After this time, the style is no longer expected. */
const LATE_MS = 30_000

/** Updates the store with what the stage has drawn, together with the active image and never before it. */
export function drawingWorkflow(store: AppStore): void {
  const { dispatch, getState } = store
  let awaiting: ReturnType<typeof setTimeout> | undefined
  /** Notes when the style of the photograph on the screen takes long. */
  function tellStyle(): void {
    if (stage.isAwaitingStyle) {
      awaiting ??= setTimeout(() => {
        dispatch(drawn({ styledRenderPending: true }))
        awaiting = setTimeout(() => dispatch(drawn({ styledRenderPending: false })), LATE_MS)
      }, AT_ONCE_MS)
      return
    }
    clearTimeout(awaiting)
    awaiting = undefined
    if (getState().draw.styledRenderPending) dispatch(drawn({ styledRenderPending: false }))
  }
  const tell = () => {
    tellStyle()
    const { draw, viewer } = getState()
    const { room: mainPanelSize, loaded } = stage
    const loadedAsset = loaded?.imageId === viewer.activeImageId ? loaded : draw.loadedAsset
    const now = { mainPanelSize, loadedAsset }
    if (!dequal(now, { mainPanelSize: draw.mainPanelSize, loadedAsset: draw.loadedAsset })) dispatch(drawn(now))
  }
  stage.onChange(tell)
  tessaryApi.messages.on('screen-colours-changed', stage.recolour)
  listen({ actionCreator: setActiveImageId, effect: tell })
  observe(store, selectAddStyleForThumbnails, prepareThumbnails)
}
