import {
  isDuplicateDetectionEnabled,
  selectDuplicateTotals,
  selectStackPromptSuppressed,
} from '../../assessments/select/stacks.ts'
import { isInRhythm } from '../../core/heldKey.ts'
import { observe } from '../../core/observe.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { isProjectComplete } from '../../projects/model/project.ts'
import { selectImagesProject } from '../../projects/select.ts'
import { isMenuOpen } from '../../ui/keys/nextKey.ts'
import { selectActiveModal, showModal } from '../../ui/modal/state.ts'

const offered = new Set<string>()
const AGAIN_MS = 1000

/**
 * Offers to stack near-duplicates, once for each shoot and run: as soon as the engine has seen all photographs and the
 * groups have come, no other dialog or menu is open and the photographer pauses.
 */
export function stackOfferWorkflow(store: AppStore): void {
  let later: ReturnType<typeof setTimeout> | undefined
  const offer = (projectId: string | null) => {
    clearTimeout(later)
    if (projectId === null || projectId !== selectProjectToAsk(store.getState())) return
    if (selectActiveModal(store.getState()) || isMenuOpen() || isInRhythm()) {
      later = setTimeout(offer, AGAIN_MS, projectId)
      return
    }
    offered.add(projectId)
    store.dispatch(showModal({ type: 'stack-duplicates' }))
  }
  observe(store, selectUnfinished, id => id !== null && unfinished.add(id))
  observe(store, selectProjectToAsk, offer)
}

const unfinished = new Set<string>()
const selectUnfinished = (state: RootState): string | null => {
  const project = selectImagesProject(state)
  return project && !isProjectComplete(project) ? project.id : null
}

/** The open shoot, if it was finished in this run: in those that were before, only the badges tell of stacks. */
function selectProjectToAsk(state: RootState): string | null {
  const project = selectImagesProject(state)
  if (!project || !isProjectComplete(project) || !unfinished.has(project.id) || offered.has(project.id)) return null
  if (!isProjectViewRoute(selectRoute(state)) || !isDuplicateDetectionEnabled(state)) return null
  return selectStackPromptSuppressed(state) || !selectDuplicateTotals(state).photoCount ? null : project.id
}
