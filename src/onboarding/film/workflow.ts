/*
 * Watches the store and offers the video dialog whenever the conditions for it become true. One
 * predicate serves both the observer and the offer, and closing the dialog dispatches the
 * concluded action.
 */
import { observe } from '../../core/observe.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { selectActiveProject } from '../../projects/select.ts'
import { profilesActions } from '../../styles/profilesState.ts'
import {
  selectEditOptOutVideoArmedProjectPath,
  selectShouldShowExperiencedUserEditOptOutVideo,
  selectShouldShowNewUserEditOptOutVideo,
} from '../../styles/select.ts'
import { type Offer, showModalWhenIdle } from '../../ui/modal/automaticDialogs.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'

/** Shows the video about personal AI presets in a new shoot, once no other dialog is open. */
export function filmWorkflow(store: AppStore): void {
  const onClose = () => void store.dispatch(profilesActions.editOptOutVideoConcluded())
  const offer: Offer = {
    // The condition is checked again when the offer is taken, because the route, project or open
    // dialog may have changed since it was made. `undefined` then means that there is nothing to
    // show.
    take: () => (isFilmDue(store.getState()) ? { type: 'edit-opt-out-video', onClose } : undefined),
  }
  observe(store, isFilmDue, isDue => isDue && showModalWhenIdle(store, offer))
}

function isFilmDue(state: RootState): boolean {
  if (!selectShouldShowNewUserEditOptOutVideo(state) && !selectShouldShowExperiencedUserEditOptOutVideo(state))
    return false
  const project = selectActiveProject(state)
  // An armed path limits the video to that project; without one, any active project will do.
  const path = selectEditOptOutVideoArmedProjectPath(state)
  return (
    !!project && (!path || path === project.path) && isProjectViewRoute(selectRoute(state)) && !selectActiveModal(state)
  )
}
