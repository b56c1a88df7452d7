/*
 * Runs the highlights workflow on a real store with fake timers and a stubbed `fetch`, and checks
 * the made-up highlights separately. The first test is one long story: its steps share the engine
 * object and the growing list of requests, so the expected counts build on each other and the
 * order matters.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { capabilitiesResynced } from '../../clients/capabilities/state.ts'
import { notifyReady } from '../../clients/engine/streamState.ts'
import { filterValueAdded } from '../../images/images.ts'
import { projectScanStarted, setShootHighlightsMode } from '../../projects/state.ts'
import { madeUpHighlights, shootHighlightsSample } from '../model/shootHighlightsSample.ts'
import { selectPromotedAssetIds } from '../select/highlights.ts'
import { shootHighlightsCleared, shootHighlightsInvalidated } from '../state.ts'
import { highlightsWorkflow } from './highlights.ts'

/**
 * `notReady` is the number of requests still to be refused, and `asked` collects the query of each
 * request, including those that fail.
 */
const engine = { isAway: false, notReady: 1, asked: [] as string[] }

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (address: string) => {
    engine.asked.push(new URL(address).search)
    if (engine.isAway) throw new TypeError('Failed to fetch')
    // The count drops with each request that gets this far. Starting from 1, the first answer is a
    // 409 and the next one succeeds.
    if (engine.notReady-- > 0) return Response.json({}, { status: 409 })
    const group = { primary_asset_id: 'x', member_asset_ids: ['x', 'y'] }
    const included = [{ type: 'highlight_group', id: 'g', attributes: group }]
    return Response.json({ data: { type: 'project', id: 'p', attributes: { enabled: true } }, included })
  })
})
afterAll(() => void vi.useRealTimers())

test('highlights are read when they are ready or outdated, and outrank the best images', async () => {
  const store = storeWith({ x: {}, y: {} }, { flags: { shootHighlights: { enabled: true } } })
  const { dispatch, getState } = store
  highlightsWorkflow(store)
  for (const filterParam of ['bestInScene', 'average'])
    dispatch(filterValueAdded({ filterType: 'SHOW_BY_FIRST_PASS_PLUS', filterParam }))
  const classes = () => getState().images.filters.SHOW_BY_FIRST_PASS_PLUS?.param
  dispatch(projectScanStarted({ projectId: 'p', available: [], scanStartedAt: 0, isRescan: false }))
  // The project is open, but the engine has not yet said that it supports highlights, so nothing
  // may be requested.
  expect(engine.asked).toEqual([])

  dispatch(capabilitiesResynced({ shoot_highlights: true }))
  // Just long enough for the first retry, which comes 2000 ms after the refusal.
  await vi.advanceTimersByTimeAsync(2000)
  expect(engine.asked).toEqual(['?undesirable_floor=-2.25', '?undesirable_floor=-2.25'])
  expect([...selectPromotedAssetIds(getState())]).toEqual(['x'])
  // The filter follows the new top class in place, and the other value is untouched.
  expect(classes()).toEqual(['shootHighlight', 'average'])
  dispatch(setShootHighlightsMode({ projectId: 'p', enabled: false }))
  expect(classes()).toEqual(['bestInScene', 'average'])

  // More refusals than there are retries, so the workflow has to give up.
  engine.notReady = 10
  dispatch(shootHighlightsInvalidated())
  expect(getState().shootHighlights.refreshing).toBe(true)
  // The pauses of 2, 4 and 8 seconds add up to 14. One attempt and three retries make four
  // requests, which brings the total from 2 to 6.
  await vi.advanceTimersByTimeAsync(14_000)
  expect(engine.asked).toHaveLength(6)
  expect(getState().shootHighlights.refreshing).toBe(false)
  // Giving up ends the refresh but keeps the highlights that were read before.
  expect([...selectPromotedAssetIds(getState())]).toEqual(['x'])

  Object.assign(engine, { notReady: 0, isAway: true })
  dispatch(shootHighlightsCleared())
  dispatch(shootHighlightsInvalidated())
  // A full minute passes with a single new request: an unreachable engine is not polled.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(engine.asked).toHaveLength(7)
  engine.isAway = false
  // The signal that the workflow waits for; the next request follows without a timer.
  notifyReady()
  await vi.advanceTimersByTimeAsync(0)
  expect([...selectPromotedAssetIds(getState())]).toEqual(['x'])
})

test('without highlights from the engine, developers can promote the best images', async () => {
  const image = (id: string, sceneId: string, assessmentType: string) =>
    ({ id, sceneId, firstPassPlusResult: { assessmentType } }) as never
  // Four best images, each in its own scene, are one more than fits in the first group.
  const best = ['a', 'b', 'c', 'd'].map(id => image(id, `scene of ${id}`, 'bestInScene'))
  const { data, included } = madeUpHighlights([...best, image('e', 'another', 'average')])
  expect(included!.map(({ attributes }) => (attributes as { member_asset_ids: string[] }).member_asset_ids)).toEqual([
    ['a', 'b', 'c'],
    ['d'],
  ])
  // The fifth scene holds only an average image, so it counts in the total but is dropped.
  expect(data.attributes).toMatchObject({ total_scene_count: 5, eligible_scene_count: 4, dropped_scene_count: 1 })
  // Compared by identity, because the workflow recognises the fallback sample in the same way.
  expect(madeUpHighlights([image('e', 'another', 'average')])).toBe(shootHighlightsSample)
})
