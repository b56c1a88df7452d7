/*
 * Runs single slices inside a fully configured store and checks their state after a few
 * dispatches. Each test builds its own store, so nothing carries over from one test to the next.
 */
import { expect, test } from 'vitest'
import { type ShootHighlights, setShootHighlights, shootHighlightsInvalidated } from '../assessments/state.ts'
import { addShipToHistory } from '../ship/state.ts'
import { setShownConditionalModal } from '../ui/modal/state.ts'
import { configureAppStore } from './store.ts'

test('the last fifty shipments are remembered with their time', () => {
  const { dispatch, getState } = configureAppStore()
  // These 51 dispatches are one more than the limit, so entry '0' drops out and '1' becomes the
  // oldest.
  for (let at = 0; at < 51; at++) dispatch(addShipToHistory({ editingProgram: `${at}`, success: true }))
  const { shipHistory } = getState().ship
  expect([shipHistory.length, shipHistory[0]!.editingProgram]).toEqual([50, '1'])
  expect(shipHistory[0]!.date).toMatch(/^\d{4}-.*T.*Z$/)
})

test('a dialog shown only once has one entry, with the last time', () => {
  const { dispatch, getState } = configureAppStore()
  for (const [type, at] of [
    ['a', 1],
    ['b', 1],
    ['a', 2],
  ] as const)
    dispatch(setShownConditionalModal({ type, at }))
  // The second 'a' replaces the first and moves behind 'b', so the order follows the latest
  // showing.
  expect(getState().conditionalModals.shownModals).toEqual([
    { type: 'b', at: 1 },
    { type: 'a', at: 2 },
  ])
})

test('highlights stay outdated until new ones arrive', () => {
  const { dispatch, getState } = configureAppStore()
  dispatch(shootHighlightsInvalidated())
  // Invalidations add up, but a single arrival ends the refreshing.
  dispatch(shootHighlightsInvalidated())
  expect(getState().shootHighlights).toMatchObject({ invalidationCount: 2, refreshing: true })
  dispatch(setShootHighlights({ projectId: 'p' } as ShootHighlights))
  expect(getState().shootHighlights.refreshing).toBe(false)
})
