import { defaultKeyboardShortcuts, type ShortcutDefinition } from '../../commands/model/table.ts'
import { log } from '../../core/log.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import type { ShortcutOverrides } from '../../preferences/model/preferences.ts'
import { selectKeyboardShortcutOverrides } from '../../preferences/select.ts'
import { preferencesActions } from '../../preferences/state.ts'
import type {} from '../../shell/api.ts'
import { toast } from '../../ui/toasts/toast.ts'

type KeyboardFile = Window['tessaryApi']['keyboardPreferences']

/**
 * The user's keys also lie in a file, where they can be looked at and changed by hand. It is read at the start and then
 * follows the keys, whatever changes them.
 */
export async function keyboardPreferencesWorkflow(
  store: AppStore,
  file: KeyboardFile = tessaryApi.keyboardPreferences,
): Promise<void> {
  const stored = await file.read()
  const isWritten = Object.keys(stored).length > 0
  if (isWritten) store.dispatch(preferencesActions.loadKeyboardPreferences(stored))
  observe(store, selectKeyboardShortcutOverrides, overrides => void write(file, overrides))
  if (!isWritten) await write(file, selectKeyboardShortcutOverrides(store.getState()))
}

async function write(file: KeyboardFile, overrides: ShortcutOverrides): Promise<void> {
  try {
    const name = await file.write({ ...everyCommand, ...overrides })
    if (!name) return
    const options = { duration: 10_000, survivesNavigation: true }
    toast.error({ messageId: 'preferences.shortcutPreferences.unreadableFile', values: { name } }, options)
  } catch (error) {
    log.error('The keyboard preferences file could not be written', String(error))
  }
}

const everyCommand = Object.fromEntries(
  Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts)
    .filter(([, { persist }]) => persist !== false)
    .map(([id]) => [id, 'default']),
)
