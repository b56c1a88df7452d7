import { projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import type { AppStore } from '../../core/store.ts'
import { selectCaptureTimeSortField } from '../../filters/order.ts'
import { selectDisplayedImages } from '../../filters/select.ts'
import { imagesFetched } from '../../images/images.ts'
import type { Asset } from '../../images/model/image.ts'

/**
 * Until the capture times of a new shoot are read, its order is a guess. Then its first photograph comes to the screen,
 * unless the photographer has begun to look.
 */
export function firstPhotographWorkflow(store: AppStore, show: (image: Asset) => void): void {
  /** The open project, while it is new and nobody has touched it. */
  let untouched: string | undefined
  listen({
    actionCreator: projectActivated,
    effect({ payload: { id } }, { getOriginalState }) {
      untouched = id in getOriginalState().projects.openProjects ? undefined : id
    },
  })
  listen({
    actionCreator: imagesFetched,
    effect({ payload: { projectId } }) {
      const state = store.getState()
      const isFinal = state.images.isReady && selectCaptureTimeSortField(state) === 'captureTimestamp'
      if (projectId !== untouched || !isFinal) return
      untouched = undefined
      const first = selectDisplayedImages(state).at(0)
      if (first && first.id !== state.viewer.activeImageId) show(first)
    },
  })
  const touched = () => {
    if (!store.getState().modals.activeModal) untouched = undefined // naming a shoot is not looking at it
  }
  for (const sign of ['keydown', 'pointerdown', 'wheel'])
    addEventListener(sign, touched, { capture: true, passive: true })
}
