import { routes } from '../core/routes.ts'
import { tabManager } from '../projects/tabManager.ts'
import { toast } from '../ui/toasts/toast.ts'
import type { Profile } from './profiles.ts'
import { getApcStatus } from './training.ts'

/** Shows what a preset makes of photographs. `newProfileTour`: also what can be done with one that has just been made. */
export function openStylePreviews(styleId: string, trigger: string, { newProfileTour = false } = {}): void {
  const query = new URLSearchParams({ selectedProfileId: styleId, ...(newProfileTour && { newProfileTour: 'true' }) })
  const route = `${routes.profilesPreviews}?${query}`
  tabManager.open({ entityType: 'page', entityId: 'preview-profiles', route }, { trigger })
}

/** Opens a personal preset in the builder: to give it more images, or to look over those that it has. */
export function openProfileModification(
  { id, status }: Pick<Profile, 'id' | 'status'>,
  trigger: string,
  activity: 'add' | 'review' = 'review',
): void {
  if (status === 'correcting') {
    toast.error({ messageId: 'profiles.modifyProfile.toast.error.correcting' })
    return
  }
  const route = `${routes.profileModification.replace(':id', id)}?activity=${activity}`
  tabManager.open({ entityType: 'profile', entityId: id, route }, { trigger })
}

/** A preset that can be used shows what it does; another one, how far it has come. */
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
