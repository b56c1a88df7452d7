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
 * Keeps the user's shortcuts in a file too, where they can be viewed and edited. Every change is written to the file.
 * The file is read at the start, and whenever somebody returns to the window who may have edited it.
 */
export async function keyboardPreferencesWorkflow(
  store: AppStore,
  file: KeyboardFile = tessaryApi.keyboardPreferences,
  onReturn: (listener: () => void) => void = listener => tessaryApi.messages.on('window-focused', listener),
): Promise<void> {
  const current = () => selectKeyboardShortcutOverrides(store.getState())
  let written = Promise.resolve(true)
  const save = () => (written = write(file, current()))
  async function followFile() {
    if (!(await written)) return save() // the file has older shortcuts
    const before = current()
    const stored = await file.read()
    if (current() !== before) return // a change made in the meantime is newer
    if (Object.keys(stored).length) store.dispatch(preferencesActions.loadKeyboardPreferences(stored))
    else await save()
  }
  await followFile()
  observe(store, selectKeyboardShortcutOverrides, save)
  onReturn(() => void followFile())
}

/** Returns false if the file could not be changed. */
async function write(file: KeyboardFile, overrides: ShortcutOverrides): Promise<boolean> {
  try {
    const name = await file.write({ ...everyCommand, ...overrides })
    const options = { duration: 10_000, survivesNavigation: true }
    if (name) toast.error({ messageId: 'preferences.shortcutPreferences.unreadableFile', values: { name } }, options)
    return true
  } catch (error) {
    log.error('The keyboard preferences file could not be written', String(error))
    return false
  }
}

const everyCommand = Object.fromEntries(
  Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts)
    .filter(([, { persist }]) => persist !== false)
    .map(([id]) => [id, 'default']),
)
