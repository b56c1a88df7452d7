import { appStore } from '../../../core/store.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { openStylePreviews } from '../../../styles/previews.ts'
import { styleQueries } from '../../../styles/profiles.ts'

const finishing = new Set<string>()

/** Replaces the tab of a new preset with its previews, once it can be used. */
export async function finishStyleTraining(styleId: string): Promise<void> {
  if (finishing.has(styleId)) return
  finishing.add(styleId)
  const { getProfiles } = styleQueries.endpoints
  // the list does not have its new model yet
  await appStore.dispatch(getProfiles.initiate(undefined, { forceRefetch: true, subscribe: false }))
  finishing.delete(styleId)
  const { entityType, entityId } = tabManager.getActiveTab() ?? {}
  if (entityType !== 'profile' || entityId !== styleId) return // the photographer has moved to another tab
  const trigger = 'style_training_completed'
  tabManager.closeEntity('profile', styleId, { trigger })
  openStylePreviews(styleId, trigger, { newProfileTour: true })
}
