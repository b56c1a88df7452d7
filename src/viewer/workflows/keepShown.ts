import { isCollapsedDuplicateGroup } from '../../assessments/model/stacks.ts'
import { selectDuplicateStacking } from '../../assessments/select/stacks.ts'
import { finishNow } from '../../core/afterPaint.ts'
import { observe } from '../../core/observe.ts'
import { remember } from '../../core/remember.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectEffectiveFilters } from '../../filters/inForce.ts'
import { selectDisplayedImages, selectDisplayedOrder } from '../../filters/select.ts'
import type { Asset } from '../../images/model/image.ts'
import { fixUpSelection, type Shown } from '../../images/model/selection.ts'
import { selectActiveImage, selectFinElementSelected, selectImage } from '../../images/select.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'

const shown = remember((ids: readonly string[], order: Shown['order'], activeId: string | null, isReady: boolean) => ({
  ids,
  order,
  activeId,
  isReady,
}))
const selectShown = (state: RootState) =>
  shown(state.images.images.ids, selectDisplayedOrder(state), state.viewer.activeImageId, state.images.isReady)

/**
 * Keeps an active image before the photographer: when filters, stacks, highlights or the engine take it out of the
 * view, or undo leads back to one that has left it, its nearest neighbour takes its place. The statistics
 * after the last image stay until other photographs are asked for.
 */
export function keepShownWorkflow(store: AppStore, show: (image: Asset, selection: readonly string[]) => void): void {
  observe(store, selectShown, (_, before) => {
    finishNow() // the last key may have left the image that is gone
    const state = store.getState()
    const now = selectShown(state)
    const { selectedImageIds, finElementSelected } = state.viewer
    if (!now.isReady || finElementSelected) return
    const active = selectActiveImage(state)
    const isStacked = isCollapsedDuplicateGroup(active?.duplicateGroupId, selectDuplicateStacking(state))
    const isCompared = selectActiveModal(state)?.type === 'survey-mode'
    const fixed = fixUpSelection(now, before, selectedImageIds, isStacked ? state.images.images : null, isCompared)
    if (fixed) show(selectImage(state, fixed.value)!, fixed.selection)
  })
  observe(store, selectEffectiveFilters, () => {
    const first = selectDisplayedImages(store.getState()).at(0)
    if (first && selectFinElementSelected(store.getState())) show(first, [first.id])
  })
}
