import { projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectCaptureTimeSortField } from '../../filters/order.ts'
import { selectDisplayedImages, selectDisplayedList } from '../../filters/select.ts'
import { imagesFetched } from '../../images/images.ts'
import type { Asset } from '../../images/model/image.ts'

/**
 * Keeps the first photograph of a new shoot on the screen until the photographer begins to look through it. The order
 * changes when the capture times are read, and again when the best of each scene come first. Whoever begins at the
 * first photograph misses none.
 */
export function firstPhotographWorkflow(store: AppStore, show: (image: Asset) => void): void {
  /** The open project if it is new and the photographer has not begun to look through it. */
  let untouched: string | undefined
  /** The first photograph after the capture times were read. */
  let first: string | undefined
  listen({
    actionCreator: projectActivated,
    effect({ payload: { id } }, { getOriginalState }) {
      untouched = id in getOriginalState().projects.openProjects ? undefined : id
      first = undefined
    },
  })
  listen({
    actionCreator: imagesFetched,
    effect({ payload: { projectId } }) {
      const state = store.getState()
      const isFinal = state.images.isReady && selectCaptureTimeSortField(state) === 'captureTimestamp'
      if (projectId === untouched && isFinal && first === undefined) showFirst()
    },
  })
  observe(store, selectFirstId, () => {
    const { images, viewer } = store.getState()
    if (images.projectId === untouched && first !== undefined && viewer.activeImageId === first) showFirst()
  })
  function showFirst(): void {
    const state = store.getState()
    const image = selectDisplayedImages(state).at(0)
    if (!image) return
    first = image.id
    if (image.id !== state.viewer.activeImageId) show(image)
  }
  const touched = () => {
    if (!store.getState().modals.activeModal) untouched = undefined // keys in a dialog do not count
  }
  for (const sign of ['keydown', 'pointerdown', 'wheel'])
    addEventListener(sign, touched, { capture: true, passive: true })
}

const selectFirstId = (state: RootState) => selectDisplayedList(state).idAt(0)
