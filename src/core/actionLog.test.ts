/*
 * Checks that neither the console nor a crash report shows an address or a password. The switches
 * for both belong to their modules and outlast a test, so each test turns off what it turned on.
 */
import { expect, test, vi } from 'vitest'
import { appStore, configureAppStore } from '../app/store.ts'
import { debugTools, redactState } from './actionLog.ts'
import { crashReports, reportError } from './log.ts'

test.each([
  { type: 'auth/loginRequest', payload: { email: 'ann@x.io', password: 'secret', trigger: 'button' } },
  { type: 'FETCH_USER_SUCCESS', payload: { id: '1', email: 'ann@x.io' } },
  { type: 'FETCH_USER_SUCCESS', payload: { user: { id: '1', email: 'ann@x.io' } } },
  { type: 'RESET_PASSWORD', payload: { email: 'ann@x.io' } },
])('$type shows no address and no password', action => {
  const lines = vi.spyOn(console, 'log').mockReturnValue()
  const store = configureAppStore()
  store.dispatch(action)
  // With the log off and no sender for crash reports, the action passes through unprinted.
  expect(lines).not.toHaveBeenCalled()
  debugTools.logActions = true
  store.dispatch(action)
  // Reset before the checks, so that a failing one doesn't leave the log on for the next case.
  debugTools.logActions = false
  // The three lines are the action, the state before and the state after; the action comes first.
  expect(lines).toHaveBeenCalledTimes(3)
  expect(JSON.stringify(lines.mock.calls[0])).not.toMatch(/ann@|secret/)
  lines.mockRestore()
})

test('the logged state hides only the address of the user', () => {
  expect(redactState({ user: { user: { id: '1', email: 'ann@x.io' } }, ship: 1 })).toEqual({
    user: { user: { id: '1', email: '[REMOVED FOR PRIVACY]' } },
    ship: 1,
  })
  expect(redactState({ user: { user: null } })).toEqual({ user: { user: null } })
})

test('a crash report lists the last actions without private data', () => {
  const send = vi.fn()
  // Must be set before the dispatch, because actions are remembered only while a sender exists or
  // the log is on.
  crashReports.send = send
  appStore.dispatch({ type: 'auth/loginRequest', payload: { email: 'ann@x.io', password: 'secret' } })
  reportError(new Error('fault'), { place: 'here' })
  crashReports.send = undefined
  const [, { actions, place }] = send.mock.calls[0]!
  // The list may still hold actions of the tests above, so only the last one is compared.
  expect([actions.at(-1).type, place]).toEqual(['auth/loginRequest', 'here'])
  expect(JSON.stringify(actions)).not.toMatch(/ann@|secret/)
})
