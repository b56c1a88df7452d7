import { finishNow } from '../core/afterPaint.ts'
import type { CommandAction } from './model/table.ts'

/** What each command does. A room adds its own with `provideCommands`. */
const commands = new Map<string, () => void>()

export function provideCommands(given: Partial<Record<CommandAction, () => void>>): void {
  for (const [action, run] of Object.entries(given)) commands.set(action, run)
}

/** Some commands wait for what they act on to be built. */
export const isProvided = (action: CommandAction): boolean => commands.has(action)

export function runCommand(action: string): void {
  finishNow()
  commands.get(action)?.()
}
