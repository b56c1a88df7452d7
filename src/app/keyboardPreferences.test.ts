/*
 * Runs the shortcut workflow against a file kept in memory, through a first start with an empty
 * file, a change of key and a second start with an edited file.
 */
import { expect, test } from 'vitest'
import { preferencesActions } from '../preferences/state.ts'
import { keyboardPreferencesWorkflow } from './keyboardPreferences.ts'
import { appStore } from './store.ts'

test('the file follows the keys, and the keys follow the file at the next start', async () => {
  let content: Record<string, string> = {}
  const file = { read: async () => content, write: async (next: typeof content) => void (content = next) }
  await keyboardPreferencesWorkflow(appStore, file)
  expect(Object.entries(content).filter(([, combo]) => combo !== 'default')).toEqual([])
  expect(content).toHaveProperty('rate-red')

  appStore.dispatch(preferencesActions.setCustomKeyboardShortcut({ id: 'rate-red', combo: 'R' }))
  // Nothing is awaited before this check: the write has to reach the file during the dispatch.
  expect(content['rate-red']).toBe('R')
  // The default entry must clear the earlier R rather than be stored as a combo.
  content = { 'rate-red': 'default', 'rate-blue': 'B' }
  await keyboardPreferencesWorkflow(appStore, file)
  expect(appStore.getState().preferences.keyboardShortcuts).toEqual({ 'rate-blue': 'B' })
})
