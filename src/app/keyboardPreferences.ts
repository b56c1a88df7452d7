/*
 * Keeps the shortcuts in the state and in a file in step. At start a non-empty object in the file
 * is loaded into the state; anything else is replaced by what the state holds. After that, the
 * four listed actions each rewrite the whole file.
 */
import { isAnyOf } from '@reduxjs/toolkit'
import { defaultKeyboardShortcuts, type ShortcutDefinition } from '../commands/model/table.ts'
import { listen } from '../core/listeners.ts'
import { log } from '../core/log.ts'
import type { AppStore } from '../core/store.ts'
import { preferencesActions } from '../preferences/state.ts'
import type {} from '../shell/api.ts'

const { setArrowControlSetting, setRatingControlType, setCustomKeyboardShortcut, resetCustomKeyboardShortcuts } =
  preferencesActions

type KeyboardFile = Pick<Window['tessaryApi']['keyboardPreferences'], 'read' | 'write'>

/** The user's keys also lie in a file, where they can be looked at and changed by hand. */
export async function keyboardPreferencesWorkflow(
  { getState, dispatch }: Pick<AppStore, 'getState' | 'dispatch'>,
  file: KeyboardFile = tessaryApi.keyboardPreferences,
): Promise<void> {
  const write = async () => {
    try {
      // The user's keys come last and override the defaults: rate-red is written as default until
      // a custom R replaces it.
      await file.write({ ...everyCommand, ...getState().preferences.keyboardShortcuts })
    } catch (error) {
      // A failed write is logged and not thrown, so the change still holds in the state.
      log.error('The keyboard preferences file could not be written', String(error))
    }
  }
  listen({
    matcher: isAnyOf(
      setArrowControlSetting,
      setRatingControlType,
      setCustomKeyboardShortcut,
      resetCustomKeyboardShortcuts,
    ),
    effect: write,
  })
  // Typed as unknown, since a file edited by hand can hold any shape.
  const stored: unknown = await file.read()
  if (stored && typeof stored === 'object' && !Array.isArray(stored) && Object.keys(stored).length)
    dispatch(preferencesActions.loadKeyboardPreferences(stored as Record<string, unknown>))
  else await write()
}

/**
 * An id is left out just when persist is false; an unset persist counts as yes.
 */
const everyCommand = Object.fromEntries(
  Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts)
    .filter(([, { persist }]) => persist !== false)
    .map(([id]) => [id, 'default']),
)
