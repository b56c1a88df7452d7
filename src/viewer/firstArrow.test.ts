/*
 * Checks which command and which layout result from the first arrow key, for new and returning
 * users.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { configureAppStore } from '../app/store.ts'
import { selectArrowControlSetting } from '../commands/select.ts'
import { ArrowControlSetting } from '../preferences/model/preferences.ts'
import { preferencesActions } from '../preferences/state.ts'

// Whether an arrow key was already handled is kept in a variable of the module, so each test needs
// a fresh copy, imported only after the reset.
beforeEach(() => vi.resetModules())

// A returning user keeps both the command and the usual layout.
test.each([
  ['a new user', true, 'NEXT_IMAGE', ArrowControlSetting.imageLeftRightFaceUpDown],
  ['a returning user', false, 'NEXT_SCENE', ArrowControlSetting.imageUpDownFaceLeftRight],
])('the right arrow as the first arrow key of %s', async (_, isFirstRun, expected, layout) => {
  vi.stubGlobal('tessaryApi', { runManager: { isFirstRun: () => isFirstRun } })
  const { assignFirstArrow } = await import('./firstArrow.ts')
  const store = configureAppStore()
  // A key that is no arrow passes unchanged and does not use up the first arrow.
  expect(assignFirstArrow(store, 'RATE_IMAGE_1', '1')).toBe('RATE_IMAGE_1')
  expect(assignFirstArrow(store, 'NEXT_SCENE', 'ArrowRight')).toBe(expected)
  expect(selectArrowControlSetting(store.getState())).toBe(layout)
  // By now the first arrow has been handled, so even a new user's second one changes nothing.
  expect(assignFirstArrow(store, 'NEXT_SCENE', 'ArrowDown')).toBe('NEXT_SCENE')
})

test('a layout that a new user has chosen stays', async () => {
  vi.stubGlobal('tessaryApi', { runManager: { isFirstRun: () => true } })
  const { assignFirstArrow } = await import('./firstArrow.ts')
  const store = configureAppStore()
  // Any layout but the usual one counts as chosen, so the down arrow does not switch it back.
  store.dispatch(preferencesActions.setArrowControlSetting(ArrowControlSetting.imageLeftRightFaceUpDown))
  expect(assignFirstArrow(store, 'NEXT_SCENE', 'ArrowDown')).toBe('NEXT_SCENE')
})
