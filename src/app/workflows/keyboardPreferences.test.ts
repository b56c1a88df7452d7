import { expect, test, vi } from 'vitest'
import { requestLogout } from '../../core/actions.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { configureAppStore } from '../store.ts'
import { keyboardPreferencesWorkflow } from './keyboardPreferences.ts'

/** Each start of the program meets the same file. */
function machine(content: Record<string, string>, aside?: string) {
  const changedKeys = () => Object.entries(content).filter(([, combo]) => combo !== 'default')
  const file = {
    read: async () => content,
    async write(next: typeof content) {
      content = next
      return aside
    },
  }
  return {
    changedKeys,
    isListed: (command: string) => command in content,
    async start() {
      const store = configureAppStore()
      await keyboardPreferencesWorkflow(store, file)
      return store
    },
  }
}

test('the keys follow the file at the start, and the file follows the keys, whatever changes them', async () => {
  const { start, changedKeys, isListed } = machine({})
  const first = await start()
  expect([changedKeys(), isListed('rate-red')]).toEqual([[], true])
  first.dispatch(preferencesActions.setCustomKeyboardShortcut({ id: 'rate-red', combo: 'R' }))
  expect(changedKeys()).toEqual([['rate-red', 'R']])

  const { dispatch, getState } = await start()
  expect(getState().preferences.keyboardShortcuts).toEqual({ 'rate-red': 'R' })
  dispatch(requestLogout())
  expect(changedKeys()).toEqual([])
})

test('a file that cannot be read is not lost without a word', async () => {
  const told = vi.spyOn(toast, 'error')
  await machine({}, 'keys of yesterday.json').start()
  expect(told.mock.calls).toMatchObject([[{ values: { name: 'keys of yesterday.json' } }, {}]])
})
