import { appStore } from '../core/store.ts'
import { tabManager } from '../projects/tabManager.ts'
import { showModal } from '../ui/modal/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { type Profile, styleQueries } from './profiles.ts'
import { suppressProfilesDeleteModal } from './remembered.ts'

/** Deletes presets. Asks first, unless the photographer has switched that question off. */
export async function requestProfileDeletion(profiles: readonly Pick<Profile, 'id' | 'name'>[]): Promise<void> {
  if (!suppressProfilesDeleteModal.get()) {
    appStore.dispatch(showModal({ type: 'delete-profiles-confirmation', profiles }))
    return
  }
  const isDone = await deleteProfiles(profiles.map(({ id }) => id))
  if (!isDone)
    toast.error({ messageId: 'profiles.deleteConfirmationModal.toast.failure', values: { count: profiles.length } })
}

/** Returns false when the engine refuses. The presets that it kept are listed again. */
export async function deleteProfiles(ids: readonly string[]): Promise<boolean> {
  const { error } = await appStore.dispatch(styleQueries.endpoints.deleteProfiles.initiate(ids))
  tabManager.syncEntityExistence('profile')
  if (error) return false
  toast.success({ messageId: 'profiles.deleteConfirmationModal.toast.success', values: { count: ids.length } })
  return true
}
