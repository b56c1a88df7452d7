import { appStore } from '../../../core/store.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { openStylePreviews } from '../../../styles/previews.ts'
import { styleQueries } from '../../../styles/profiles.ts'

const finishing = new Set<string>()

/** A new preset can be used: its previews take the place of its tab. */
export async function finishStyleTraining(styleId: string): Promise<void> {
  if (finishing.has(styleId)) return
  finishing.add(styleId)
  const { getProfiles } = styleQueries.endpoints
  await appStore.dispatch(getProfiles.initiate(undefined, { forceRefetch: true, subscribe: false })) // its model is new
  finishing.delete(styleId)
  const { entityType, entityId } = tabManager.getActiveTab() ?? {}
  if (entityType !== 'profile' || entityId !== styleId) return // the photographer is elsewhere by now
  const trigger = 'style_training_completed'
  tabManager.closeEntity('profile', styleId, { trigger })
  openStylePreviews(styleId, trigger, { newProfileTour: true })
}
