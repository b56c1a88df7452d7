import {
  isDuplicateDetectionEnabled,
  selectDuplicateTotals,
  selectStackPromptSuppressed,
} from '../../assessments/select/stacks.ts'
import { observe } from '../../core/observe.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { isProjectComplete, isProjectProcessed } from '../../projects/model/project.ts'
import { selectImagesProject, selectProjectsMap } from '../../projects/select.ts'
import { type Offer, showModalWhenIdle } from '../../ui/modal/automaticDialogs.ts'

const offered = new Set<string>()

/**
 * Offers to stack near-duplicates, once per shoot and session, as soon as the engine has analysed all photographs and
 * the groups are loaded.
 */
export function stackOfferWorkflow(store: AppStore): void {
  const offer: Offer = {
    take() {
      const projectId = selectProjectToAsk(store.getState())
      if (projectId === null) return
      offered.add(projectId)
      return { type: 'stack-duplicates' }
    },
    putBack: () => offered.delete(selectImagesProject(store.getState())!.id),
    isAboutPhotographs: true,
  }
  observe(store, selectUnfinished, id => id !== null && unfinished.add(id))
  observe(store, selectProjectsMap, (now, before) => {
    for (const id in now) if (!(id in before) && !isProjectProcessed(now[id]!)) unfinished.add(id)
  })
  observe(store, selectProjectToAsk, id => id !== null && showModalWhenIdle(store, offer))
}

/** Shoots that were unfinished when they were on the screen, or when this page first heard of them. */
const unfinished = new Set<string>()
const selectUnfinished = (state: RootState): string | null => {
  const project = selectImagesProject(state)
  return project && !isProjectComplete(project) ? project.id : null
}

/**
 * Returns the open shoot if its scan finished in this session. In older shoots, only the badges show that there are
 * stacks.
 */
function selectProjectToAsk(state: RootState): string | null {
  const project = selectImagesProject(state)
  if (!project || !isProjectComplete(project) || !unfinished.has(project.id) || offered.has(project.id)) return null
  if (!isProjectViewRoute(selectRoute(state)) || !isDuplicateDetectionEnabled(state)) return null
  return selectStackPromptSuppressed(state) || !selectDuplicateTotals(state).photoCount ? null : project.id
}
