import { imageViewedEvent, mlProcessedForImageEvent } from '../../analytics/events/viewing.ts'
import { mlProcessedStages } from '../../analytics/values.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { currentNavigationContext } from '../../images/navigation.ts'
import { selectActiveImage, selectActiveImageId } from '../../images/select.ts'
import { previews } from '../../pictures/stage.ts'
import { selectAddStyleForLargePicture } from '../../styles/select.ts'
import { selectLoadedAsset, selectStyledRenderPending } from '../select.ts'

/** Reports each photograph on the screen once, as soon as more than its thumbnail is there. */
export function imageViewedWorkflow(store: AppStore): void {
  let awaited: { id: string; since: number } | null = null
  observe(store, selectActiveImageId, id => {
    awaited = id === null ? null : { id, since: Date.now() }
  })
  const report = () => {
    const loaded = selectLoadedAsset(store.getState())
    if (!awaited || loaded?.imageId !== awaited.id || loaded.type === 'thumb') return
    if (selectStyledRenderPending(store.getState())) return
    const { trigger, navigationType, changedAt } = currentNavigationContext()
    const { imageId } = loaded
    const intervals = [awaited.since - changedAt, Date.now() - awaited.since] as const
    awaited = null
    const styleId = shownStyleId(store.getState())
    const { width, height } = previews.getAny(imageId)?.bitmap ?? loaded.size
    const preview = { width, height }
    trackAnalyticsEvent(imageViewedEvent, { imageId, trigger, navigationType, preview, intervals, styleId })
  }
  observe(store, selectLoadedAsset, report)
  observe(store, selectStyledRenderPending, report) // its preset may come last
}

/** Returns the style of the picture on the screen. The chosen style may not be ready yet. */
export function shownStyleId(state: RootState): string | null {
  const image = selectActiveImage(state)
  const styled = image && selectAddStyleForLargePicture(state)(image)
  return styled && previews.hasStyleOf(styled) ? (styled.styleId ?? null) : null
}

/** Reports when the engine finishes something for the photograph on the screen. */
export function findingsWhileViewedWorkflow(store: AppStore): void {
  let since = 0
  let known = 0
  observe(store, selectActiveImage, (image, before) => {
    if (!image) return
    const found = mlProcessedStages(image).length
    if (image.id !== before?.id) since = Date.now()
    else if (found > known) trackAnalyticsEvent(mlProcessedForImageEvent, image.id, Date.now() - since)
    known = found
  })
}
