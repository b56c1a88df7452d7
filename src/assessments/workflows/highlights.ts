/*
 * Keeps the highlights in the store in step with the open project. One observer watches what
 * should be read, cancels the reading under way and starts another; a second one corrects the
 * class filter when the top class changes. A reading retries while the engine is not ready, and
 * after a server error it waits for a sign from the event stream. In-house builds also get a
 * switch that replaces the engine's answer with made-up data.
 */
import { request } from '../../clients/engine/request.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { debugTools } from '../../core/actionLog.ts'
import { debugSwitches } from '../../core/debugSwitches.ts'
import { log } from '../../core/log.ts'
import { memoize } from '../../core/memoize.ts'
import { observe } from '../../core/observe.ts'
import { isInHouseBuild } from '../../core/platform.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { filtersReplaced } from '../../images/images.ts'
import { selectAllImages } from '../../images/select.ts'
import { normalizeHighlights, topTierAssessmentType } from '../model/highlights.ts'
import { madeUpHighlights, shootHighlightsSample } from '../model/shootHighlightsSample.ts'
import { selectIsHighlightsMode, selectShootHighlightsUsable } from '../select/highlights.ts'
import { selectZudav2OvivBucketing } from '../select/ranking.ts'
import {
  setShootHighlights,
  shootHighlightsCleared,
  shootHighlightsInvalidated,
  shootHighlightsRefreshAbandoned,
} from '../state.ts'

/** Delays between attempts while the engine has not grouped the images yet. */
const RETRIES_MS = [2000, 4000, 8000]

/** Reads the highlights of the open project, and reads them again whenever they are outdated. */
export function highlightsWorkflow(store: AppStore): void {
  // Belongs to the most recent reading. It is aborted before a new one starts, so an older answer
  // cannot overwrite a newer one.
  let latest = new AbortController()
  observe(store, selectWanted, wanted => {
    latest.abort()
    latest = new AbortController()
    if (wanted) void read(store, wanted, latest.signal)
  })
  // Replacing the class makes this selector false again, so the correction does not trigger
  // itself.
  observe(store, selectHasOtherTopClass, hasOther => {
    if (hasOther) filterByTopClass(store)
  })
  if (isInHouseBuild()) offerMadeUpHighlights(store)
}

// ------------------------------------------------------------------------------------------- the top class in filters

const otherTopClass = (state: RootState) => topTierAssessmentType(!selectIsHighlightsMode(state))
const selectHasOtherTopClass = (state: RootState): boolean =>
  state.images.filters.SHOW_BY_FIRST_PASS_PLUS?.param.includes(otherTopClass(state)) ?? false

/**
 * A filter for the top class keeps showing the top class when highlights replace the best images, or the other way
 * round.
 */
function filterByTopClass({ dispatch, getState }: AppStore): void {
  const state = getState()
  const { filters } = state.images
  // The filter is known to exist here: the selector that leads to this call is false without it.
  const filter = filters.SHOW_BY_FIRST_PASS_PLUS!
  const top = topTierAssessmentType(selectIsHighlightsMode(state))
  // The set removes a duplicate that the replacement may create: in highlights mode, "bestInScene"
  // and "shootHighlight" together become a single "shootHighlight".
  const param = new Set(filter.param.map(value => (value === otherTopClass(state) ? top : value)))
  const SHOW_BY_FIRST_PASS_PLUS = { ...filter, param: [...param] }
  dispatch(filtersReplaced({ filters: { ...filters, SHOW_BY_FIRST_PASS_PLUS }, suppressToast: true }))
}

// ------------------------------------------------------------------------------------- reading highlights

interface Wanted {
  projectId: string
  undesirableFloor: number
  /**
   * Not sent to the engine. A higher count makes a different object, which is how an invalidation
   * leads to another reading of the same project.
   */
  invalidationCount: number
}
/**
 * Remembering the result lets equal inputs give the same object. A new object for each state
 * change would look like a new wish and restart the reading.
 */
const wanted = memoize(
  (projectId: string | null, undesirableFloor: number, invalidationCount: number): Wanted | null =>
    projectId === null ? null : { projectId, undesirableFloor, invalidationCount },
)
/**
 * Gives null when no project is open or highlights cannot be used for it, which stops the current
 * reading without starting another.
 */
function selectWanted(state: RootState): Wanted | null {
  const { activeProjectId } = state.projects
  return wanted(
    selectShootHighlightsUsable(state, activeProjectId) ? activeProjectId : null,
    selectZudav2OvivBucketing(state).undesirableFloor,
    state.shootHighlights.invalidationCount,
  )
}

async function read({ dispatch, getState }: AppStore, { projectId, undesirableFloor }: Wanted, signal: AbortSignal) {
  // Made-up data needs no request. The project and floor are filled in from the wish, since the
  // data is not an answer to it.
  if (debugSwitches.shootHighlightsFixture.on) {
    const highlights = normalizeHighlights(makeUp(getState()))
    return dispatch(setShootHighlights({ ...highlights, projectId, undesirableFloor }))
  }
  const input = { params: { project: projectId }, query: { undesirable_floor: undesirableFloor } }
  // The loop has no limit of its own; it ends through one of the returns inside.
  for (let attempt = 0; ; attempt++) {
    const { data, error } = await request('listHighlights', input, { signal })
    // Checked before the error, so that a cancelled request is neither logged as a failure nor
    // reported as an abandoned refresh while its successor is running.
    if (signal.aborted) return
    if (data) return dispatch(setShootHighlights(normalizeHighlights(data)))
    // Attempts 0, 1 and 2 pause for 2, 4 and 8 seconds. Attempt 3 finds no entry, so a fourth 409
    // ends the retries, as does any other error at once.
    const pause = error.status === 409 ? RETRIES_MS[attempt] : undefined
    if (pause === undefined) {
      const isUnready = error.status === 409
      if (!isUnready) log.warn('Failed to fetch shoot highlights', { projectId, error })
      else
        log.warn('Gave up fetching shoot highlights: Quorrin still reports the scan as not ready', {
          projectId,
          attempts: attempt + 1,
        })
      // Ends the refreshing state even if the reading goes on below, because the wait for the
      // engine has no time limit.
      dispatch(shootHighlightsRefreshAbandoned())
      // Only a status of 500 or more is worth waiting for. A missing status counts as 0 and stops
      // here, as does the last 409.
      if ((error.status ?? 0) < 500) return
      await engineIsBack()
    } else await new Promise(resolve => setTimeout(resolve, pause))
    // The wish may have changed during the pause or the wait, neither of which is cut short by the
    // abort.
    if (signal.aborted) return
  }
}

/**
 * Resolves at the next notification from the stream state and then unsubscribes. The callback uses
 * `stop`, so it must not run before `subscribe` has returned.
 */
function engineIsBack(): Promise<void> {
  return new Promise(resolve => {
    const stop = engineEventStreamState.subscribe(() => {
      stop()
      resolve()
    })
  })
}

// ------------------------------------------------------------------------------------------- for developers

function offerMadeUpHighlights({ dispatch, getState }: AppStore): void {
  const fixture = debugSwitches.shootHighlightsFixture
  debugTools.shootHighlightsFixtureToggle = () => {
    fixture.on = !fixture.on
    // Clears first, so that results from the other source do not remain. The invalidation then
    // raises the count and starts a reading, but only if there is something to read.
    dispatch(shootHighlightsCleared())
    if (selectWanted(getState())) dispatch(shootHighlightsInvalidated())
    console.log('shoot highlights fixture', fixture.on ? 'ON' : 'OFF')
  }
}

function makeUp(state: RootState) {
  const made = madeUpHighlights(selectAllImages(state))
  // The sample is returned as the very same object when no image can be promoted, so identity is
  // enough to detect it.
  if (made === shootHighlightsSample)
    console.warn('Shoot highlights fixture: the open project has no best-in-scene images, so nothing can be promoted.')
  return made
}
