/*
 * Runs the preference functions against a freshly configured store, with the function that sends
 * usage events replaced by a mock, so that tests can look at the resulting state and at what would
 * have been reported. Each test builds its own store, but the mock and its list of calls are
 * shared. The first test finds that list empty, and the later ones that read it clear it first.
 */
import { expect, test, vi } from 'vitest'
import { configureAppStore } from '../app/store.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import type { RootState } from '../core/store.ts'
import { RatingControlType } from '../preferences/model/preferences.ts'
import { selectEffectiveShortcuts } from './select.ts'
import { preferenceActionsOf } from './usePreferenceActions.ts'

// Keeps the other exports of the module real and replaces the sending function alone.
vi.mock('../core/analytics.ts', async original => ({ ...(await original<object>()), trackAnalyticsEvent: vi.fn() }))

test('only real changes are stored, counted and reported', () => {
  const store = configureAppStore()
  const { setTheme, setFirstPassPlusStrengthPreset } = preferenceActionsOf(store)
  // A new store already has 'system', so this call must add no event. Otherwise the length below
  // would be 3.
  setTheme('system', 'theme_pill')
  // The second 'Strict' equals the stored preset and is dropped, which leaves two changes and a
  // last count of 2.
  for (const id of ['Strict', 'Strict', 'Balanced']) setFirstPassPlusStrengthPreset(id)
  const tracked = vi.mocked(trackAnalyticsEvent).mock.calls
  expect(tracked).toHaveLength(2)
  expect(tracked[1]![0]).toHaveProperty('data', {
    strength_preset_id: 'Balanced',
    threshold_change_count_this_session: 2,
  })
})

test('after trying both layouts of the rating keys, a command that had exchanged its key has the usual one again', () => {
  const store = configureAppStore()
  const { setCustomKeyboardShortcut, setRatingControlType } = preferenceActionsOf(store)
  const keys = () => selectEffectiveShortcuts(store.getState())['reject-image']
  setCustomKeyboardShortcut({ id: 'rate-red', combo: 'X' })
  setCustomKeyboardShortcut({ id: 'reject-image', combo: '6' })
  setRatingControlType(RatingControlType.photoMechanic)
  expect(keys()).toBe('6')
  // Takes X, the usual key of reject-image, so the next change of layout finds it occupied and
  // must not hand it back.
  setCustomKeyboardShortcut({ id: 'tag-image', combo: 'X' })
  setRatingControlType(RatingControlType.standard)
  expect(keys(), 'another one has it').not.toBe('X')
  setCustomKeyboardShortcut({ id: 'tag-image', combo: 'T' })
  setRatingControlType(RatingControlType.photoMechanic)
  setCustomKeyboardShortcut({ id: 'reject-image', combo: '6' })
  setRatingControlType(RatingControlType.standard)
  expect(keys()).toBe('X')
})

test('only choosing another way to show duplicates ends the questions about them', () => {
  vi.mocked(trackAnalyticsEvent).mockClear()
  const store = configureAppStore()
  const { setDuplicateStackMode } = preferenceActionsOf(store)
  const isRemembered = () => store.getState().preferences.import.duplicateStackPreferenceRemembered
  setDuplicateStackMode('dont-stack')
  expect(isRemembered()).toBe(false)
  setDuplicateStackMode('stack')
  expect(isRemembered()).toBe(true)
  expect(trackAnalyticsEvent).toHaveBeenCalledOnce()
})

test('the statistics get the position of the filmstrip after the change', () => {
  vi.mocked(trackAnalyticsEvent).mockClear()
  const store = configureAppStore()
  const { toggleFilmstripPosition, toggleFilmstripVisibility } = preferenceActionsOf(store)
  const heard = [toggleFilmstripPosition, toggleFilmstripVisibility, toggleFilmstripPosition].map((toggle, at) => {
    toggle('key_press')
    // Events that belong to a project reach the mock as a function of the state, so the test has
    // to call it to see the data.
    const build = vi.mocked(trackAnalyticsEvent).mock.calls[at]![0] as (state: RootState) => { data: object }
    return build(store.getState()).data
  })
  expect(heard).toMatchObject(
    ['visible_bottom', 'hidden_bottom', 'hidden_left'].map(filmstrip_position => ({ filmstrip_position })),
  )
})
