import { finishNow } from '../core/afterPaint.ts'
import { appStore } from '../core/store.ts'
import { hideModal, selectIsZenModeOpen } from '../ui/modal/state.ts'
import { type CommandAction, zenModeStayActions } from './model/table.ts'

/** How a command was asked for. */
export type Trigger = 'key_press' | 'menu_click'
/** `payload` is what the item of the menu asks for; "release" for a key that shows the other state while it is down. */
type Command = (trigger: Trigger, payload?: unknown) => void

/** What each command does. A room adds its own with `provideCommands`. */
const commands = new Map<string, Command>()

export function provideCommands(given: Partial<Record<CommandAction, Command>>): void {
  for (const [action, run] of Object.entries(given)) commands.set(action, run)
}

/** Some commands wait for what they act on to be built. */
export const isProvided = (action: string): boolean => commands.has(action)

/** They go on from the photograph on the screen, whatever the store has heard of it. */
const steps: ReadonlySet<string> = new Set<CommandAction>(['NEXT_IMAGE', 'PREVIOUS_IMAGE'])

export function runCommand(action: string, trigger: Trigger, payload?: unknown): void {
  const run = commands.get(action)
  if (!run) return
  if (!steps.has(action)) finishNow()
  if (selectIsZenModeOpen(appStore.getState()) && !zenModeStayActions.has(action)) appStore.dispatch(hideModal())
  run(trigger, payload)
}
