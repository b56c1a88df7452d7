/*
 * Checks that the shortcuts in the store and those in the keyboard file follow each other across
 * starts, edits by hand, a full disk and an unreadable file. machine() stands for one computer:
 * each start() creates a new store, but all of them share the same file content.
 */
import { expect, test, vi } from 'vitest'
import { requestLogout } from '../../core/actions.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { configureAppStore } from '../store.ts'
import { keyboardPreferencesWorkflow } from './keyboardPreferences.ts'

/** Simulates a machine with a file that is kept across several starts. */
function machine(content: Record<string, string>, aside?: string) {
  const returning: (() => void)[] = []
  // The file lists every persisted command, most of them as 'default'. Only the others are of
  // interest here.
  const changedKeys = () => Object.entries(content).filter(([, combo]) => combo !== 'default')
  const file = {
    read: async () => content,
    isFull: false,
    async write(next: typeof content) {
      // Fails before the content is replaced, so the file keeps its older shortcuts.
      if (file.isFull) throw new Error('No space left on the disk')
      content = next
      return aside
    },
  }
  return {
    file,
    changedKeys,
    isListed: (command: string) => command in content,
    /** Changes the file by hand in another program, and returns to the window. */
    edit(changed: typeof content) {
      content = { ...content, ...changed }
      for (const comeBack of returning) comeBack()
    },
    async start() {
      const store = configureAppStore()
      await keyboardPreferencesWorkflow(store, file, listener => returning.push(listener))
      return store
    },
  }
}

test('the shortcuts follow the file at the start, and the file follows every change of the shortcuts', async () => {
  const { start, changedKeys, isListed } = machine({})
  const first = await start()
  // An empty file is filled at the start: nothing differs from the defaults, yet the commands are
  // listed for editing.
  expect([changedKeys(), isListed('rate-red')]).toEqual([[], true])
  first.dispatch(preferencesActions.setCustomKeyboardShortcut({ id: 'rate-red', combo: 'R' }))
  expect(changedKeys()).toEqual([['rate-red', 'R']])

  const { dispatch, getState } = await start()
  expect(getState().preferences.keyboardShortcuts).toEqual({ 'rate-red': 'R' })
  dispatch(requestLogout())
  expect(changedKeys(), 'they are of this machine').toEqual([['rate-red', 'R']])
})

test('shortcuts edited in the file apply when the photographer returns, and later changes keep them', async () => {
  const { start, edit, changedKeys } = machine({})
  const { dispatch, getState } = await start()
  edit({ undo: 'F9' })
  // Reading the file is asynchronous and edit() does not wait for it, hence the polling.
  await expect.poll(() => getState().preferences.keyboardShortcuts).toEqual({ undo: 'F9' })
  dispatch(preferencesActions.setCustomKeyboardShortcut({ id: 'rate-red', combo: 'R' }))
  // The order is that of the command table, not of the changes, because overrides are laid over
  // the full list.
  await expect.poll(changedKeys).toEqual([
    ['undo', 'F9'],
    ['rate-red', 'R'],
  ])
})

test('shortcuts that did not fit on a full disk are kept when the photographer returns', async () => {
  vi.stubGlobal('tessaryApi', { log: { error() {} } })
  const { file, start, edit, changedKeys } = machine({})
  const { dispatch, getState } = await start()
  file.isFull = true
  dispatch(preferencesActions.setCustomKeyboardShortcut({ id: 'rate-red', combo: 'R' }))
  file.isFull = false
  // Changes nothing in the file and only returns to the window. As the last write failed, the
  // workflow writes again instead of loading the older content.
  edit({})
  await expect.poll(changedKeys).toEqual([['rate-red', 'R']])
  expect(getState().preferences.keyboardShortcuts).toEqual({ 'rate-red': 'R' })
})

test('the photographer is told about a file that cannot be read', async () => {
  const told = vi.spyOn(toast, 'error')
  await machine({}, 'keys of yesterday.json').start()
  // Exactly one message is expected; the empty object accepts any options.
  expect(told.mock.calls).toMatchObject([[{ values: { name: 'keys of yesterday.json' } }, {}]])
})
