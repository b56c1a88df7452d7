import { routes } from '../core/routes.ts'
import { appStore } from '../core/store.ts'
import { tabManager } from '../projects/tabManager.ts'
import { hideModal } from '../ui/modal/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import type { Profile } from './profiles.ts'
import { getApcStatus } from './training.ts'

/** Shows a preset on sample photographs. `newProfileTour` adds a tour for a preset that was just made. */
export function openStylePreviews(styleId: string, trigger: string, { newProfileTour = false } = {}): void {
  const query = new URLSearchParams({ selectedProfileId: styleId, ...(newProfileTour && { newProfileTour: 'true' }) })
  const route = `${routes.profilesPreviews}?${query}`
  tabManager.open({ entityType: 'page', entityId: 'preview-profiles', route }, { trigger })
}

/** Opens a personal preset in the builder, to add images or to review its present ones. */
export function openProfileModification(
  { id, status }: Pick<Profile, 'id' | 'status'>,
  trigger: string,
  activity: 'add' | 'review' = 'review',
): void {
  if (status === 'correcting') {
    toast.error({ messageId: 'profiles.modifyProfile.toast.error.correcting' })
    return
  }
  appStore.dispatch(hideModal()) // presets are also looked at in the form that ships photographs
  const route = `${routes.profileModification.replace(':id', id)}?activity=${activity}`
  tabManager.open({ entityType: 'profile', entityId: id, route }, { trigger })
}

/** Opens the previews of a preset that can be used. For any other, opens its training progress. */
export function openProfile({ id, hasModel }: Pick<Profile, 'id' | 'hasModel'>, trigger: string): void {
  if (hasModel) openStylePreviews(id, trigger)
  else if (getApcStatus() !== 'progress') openProfileTab(id, trigger)
  else {
    const automatic = { entityType: 'automaticProfileBuilder', entityId: 'automatic-profile-builder-tab' }
    tabManager.open(automatic, { trigger })
  }
}
export const openProfileTab = (id: string, trigger: string): void =>
  tabManager.open({ entityType: 'profile', entityId: id }, { trigger })
