import { imageViewedEvent } from '../../analytics/events/viewing.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { currentNavigationContext } from '../../images/navigation.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { selectLoadedAsset, selectStyledRenderPending } from '../select.ts'

/** Reports each photograph that comes to the screen once, when more than its thumbnail is there. */
export function imageViewedWorkflow(store: AppStore): void {
  let awaited: { id: string; since: number } | null = null
  observe(store, selectActiveImageId, id => {
    awaited = id === null ? null : { id, since: Date.now() }
  })
  observe(store, selectLoadedAsset, loaded => {
    if (!awaited || loaded?.imageId !== awaited.id || loaded.type === 'thumb') return
    if (selectStyledRenderPending(store.getState())) return
    const { trigger, navigationType, changedAt } = currentNavigationContext()
    const intervals = [awaited.since - changedAt, Date.now() - awaited.since] as const
    awaited = null
    trackAnalyticsEvent(imageViewedEvent, { trigger, navigationType, preview: loaded.size, intervals })
  })
}
