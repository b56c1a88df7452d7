import { finishNow } from '../core/afterPaint.ts'
import type { CommandAction } from './model/table.ts'

/** What each command does. A room adds its own with `provideCommands`. */
const commands = new Map<string, () => void>()

export function provideCommands(given: Partial<Record<CommandAction, () => void>>): void {
  for (const [action, run] of Object.entries(given)) commands.set(action, run)
}

export function runCommand(action: string): void {
  finishNow()
  commands.get(action)?.()
}
