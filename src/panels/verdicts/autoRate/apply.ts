/*
 * Turns the chosen mappings into decisions for all images, saves them in one call and reports the
 * outcome in a toast and in analytics. Images, highlights and project come from one state read at
 * the start, so they match each other even if the store changes during the save. An exception
 * while saving is caught and treated as a failure, so the final toast still appears.
 */
import { decisionOutcomeEvent } from '../../../analytics/events/images.ts'
import { trackInProject } from '../../../analytics/events/track.ts'
import { effectiveFirstPassPlusAssessment } from '../../../assessments/model/highlights.ts'
import { selectShootHighlightSets } from '../../../assessments/select/highlights.ts'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { log } from '../../../core/log.ts'
import { appStore } from '../../../core/store.ts'
import { revealFilterOnce } from '../../../filters/firstUse.ts'
import { selectAllImages } from '../../../images/select.ts'
import { selectImagesProject } from '../../../projects/select.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { saveDecisions } from '../../../viewer/decide.ts'
import { type AutoRateMappings, autoRated } from './mappings.ts'

const toastId = 'auto-rate-progress'
/**
 * The least time in milliseconds before the outcome is shown, so that the progress toast does not
 * merely flash.
 */
const SHORTEST_MS = 1000
const kinds = { rating: 'rating', color: 'color', tag: 'tag', clear: 'clearStarAndColor' } as const
/**
 * Clearing has no entry, because it gives images nothing to filter by.
 */
const filters = { rating: 'SHOW_BY_RATING', color: 'SHOW_BY_COLOR', tag: 'SHOW_BY_TAG' } as const

/** Rates the whole shoot in one step. Ratings that the engine rejects are undone, and the photographer is told. */
export async function applyAutoRate(mappings: AutoRateMappings): Promise<void> {
  const state = appStore.getState()
  const project = selectImagesProject(state)
  const highlights = selectShootHighlightSets(state)
  const began = performance.now()
  const rated = autoRated(selectAllImages(state), mappings, image =>
    effectiveFirstPassPlusAssessment(image, highlights),
  )
  toast.info(
    { messageId: 'autoRate.toast.applying' },
    { id: toastId, persistent: true, spinner: true, survivesNavigation: true },
  )

  // The assertion holds because `autoRated` adds an image to the list and to the map together.
  const saving = saveDecisions(rated.images, image => rated.decisions.get(image.id)!, 'click')
  for (const kind of ['rating', 'color', 'tag'] as const) if (rated.counts[kind]) revealFilterOnce(filters[kind])
  // An empty list means success, a filled one names the refused images, and null stands for an
  // exception.
  const refused = await saving.catch((error: unknown) => {
    log.error('Error applying auto-ratings:', error)
    return null
  })
  // After an exception this set is empty, since there are no ids to name.
  const isRefused = new Set(refused?.map(({ id }) => id))
  for (const kind of Object.keys(kinds) as (keyof typeof kinds)[]) {
    if (!project || !rated.counts[kind]) continue
    trackAnalyticsEvent(decisionOutcomeEvent, kinds[kind], project.id, rated.counts[kind], [...isRefused])
  }
  // A save that took 300 ms waits another 700; after more than a second the delay is negative,
  // which `setTimeout` treats as 0.
  await new Promise(resolve => setTimeout(resolve, SHORTEST_MS - (performance.now() - began)))

  const isDone = refused?.length === 0
  // Splits off the cleared images: with 3 ratings, 2 tags and 4 clears, 5 count as rated and 4 as
  // cleared.
  const { clear, ...given } = rated.counts
  trackInProject('auto_rate_completed', {
    result: isDone ? 'success' : 'failure',
    duration_ms: Math.round(performance.now() - began),
    images_rated_count: given.rating + given.color + given.tag,
    images_cleared_count: clear,
    images_skipped_count: rated.skipped,
    ...(!isDone && { error_message: refused ? `${refused.length} refused` : 'Unknown error' }),
  })
  const shown = { id: toastId, survivesNavigation: true }
  if (isDone) toast.success({ messageId: 'autoRate.toast.success', values: { count: rated.images.length } }, shown)
  else toast.error({ messageId: 'autoRate.toast.error' }, shown)
}
