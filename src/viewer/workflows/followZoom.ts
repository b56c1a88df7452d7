import { peekImageFaces } from '../../assessments/faces.ts'
import { memoize } from '../../core/memoize.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectZoomActive } from '../../images/select.ts'
import { setZoomActive, setZoomState } from '../../images/viewer.ts'
import { stage } from '../../pictures/stage.ts'
import { isSameTarget, trackZoomTarget } from '../zoom.ts'
import { noteRetargeting } from '../zoomRetargetDiagnostics.ts'
import { selectZoomSituation, selectZoomView, type ZoomSituation, zoomTargetOn } from '../zoomView.ts'

/** Changes with the view and with the shoot. */
const selectPlace = (state: RootState) => `${selectRoute(state)} ${state.images.projectId}`
const looked = memoize((image: Asset | null | undefined, situation: ZoomSituation) => ({ image, situation }))

/**
 * Keeps the zoomed view on a sensible target when another photograph is shown or its faces are found. After undo, a
 * click or a restart, it shows the zoom that is in the store.
 */
export function followZoomWorkflow(store: AppStore): void {
  observe(
    store,
    state => looked(selectActiveImage(state), selectZoomSituation(state)),
    ({ image, situation: { zoom, ...now } }, { image: former, situation: { lastKnown } }) => {
      if (!zoom.zoomActive || !image) return
      const target = zoomTargetOn(image, { ...now, zoom, lastKnown })
      const navigated = image.id !== former?.id
      noteRetargeting(zoom.zoomState, target, { faces: peekImageFaces(image), lastKnown, navigated })
      if (isSameTarget(target, zoom.zoomState)) return
      store.dispatch(setZoomState(target))
      trackZoomTarget(target, navigated ? 'image_navigation' : 'adhoc')
    },
  )
  observe(store, selectZoomView, view => stage.setView(view))
  observe(store, selectPlace, () => selectZoomActive(store.getState()) && store.dispatch(setZoomActive(false)))
}
