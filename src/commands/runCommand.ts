import { finishNow } from '../core/afterPaint.ts'
import { appStore } from '../core/store.ts'
import { finishPress } from '../ui/keys/press.ts'
import { hideModal, selectIsZenModeOpen } from '../ui/modal/state.ts'
import { type CommandAction, zenModeStayActions } from './model/table.ts'

/** What started a command. */
export type Trigger = 'key_press' | 'menu_click'
/**
 * Runs a command. `payload` is the value of the menu item, or "release" for a key that shows the other state while it
 * is held.
 */
type Command = (trigger: Trigger, payload?: unknown) => void

/** The functions of all commands. Rooms add their own with `provideCommands`. */
const commands = new Map<string, Command>()

export function provideCommands(given: Partial<Record<CommandAction, Command>>): void {
  for (const [action, run] of Object.entries(given)) commands.set(action, run)
}

/** Whether a command exists. Some commands wait for a feature that is not built yet. */
export const isProvided = (action: string): boolean => commands.has(action)

/** These commands start from the photograph on the screen, even if the store does not know of it yet. */
const steps: ReadonlySet<string> = new Set<CommandAction>(['NEXT_IMAGE', 'PREVIOUS_IMAGE'])
export const isStep = (action: string): boolean => steps.has(action)

export function runCommand(action: string, trigger: Trigger, payload?: unknown): void {
  const run = commands.get(action)
  if (!run) return
  if (trigger === 'key_press') finishPress()
  if (!isStep(action)) finishNow()
  if (selectIsZenModeOpen(appStore.getState()) && !zenModeStayActions.has(action)) appStore.dispatch(hideModal())
  run(trigger, payload)
}
