import {
  type AcceleratorString,
  type KeyCombination,
  type Platform,
  parseAccelerator,
} from '../ui/keys/accelerators.ts'
import { isEditableElement } from '../ui/keys/textFields.ts'
import { isAnyContextMenuOpen } from '../ui/menus/openMenus.ts'
import { pressedKey } from './model/capturedKeys.ts'
import { defaultCombo, defaultKeyboardShortcuts, type ShortcutDefinition } from './model/table.ts'
import { evaluateWhenExpression, type WhenTokens } from './model/when.ts'

export interface RunOptions {
  triggeredByAccelerator?: boolean
  accelerator?: string
}
export type RunCommand = (action: string, options: RunOptions) => void
export type GroupedShortcuts = Map<string, (Omit<ShortcutDefinition, 'combo'> & KeyCombination)[]>

const HOLD_DELAY = 400
const HOLD_INTERVAL = 250
const PEEK_THRESHOLD = 250

/** The rows that the page's key handler runs, by key, in the order of the table. */
export function groupShortcuts(platform: Platform, overrides: Readonly<Record<string, string>> = {}): GroupedShortcuts {
  const groups: GroupedShortcuts = new Map()
  for (const [id, { combo, ...row }] of Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts)) {
    if (!row.registration.split('+').includes('browser')) continue
    const keys = parseAccelerator(overrides[id] ?? defaultCombo({ combo }, platform), platform)
    if (!keys.key) continue
    if (!groups.has(keys.key)) groups.set(keys.key, [])
    const trigger = row.trigger === 'capslock' ? capsLockTriggers[platform] : row.trigger
    groups.get(keys.key)!.push({ ...row, ...keys, trigger })
  }
  return groups
}

/** On a Mac this key goes down at one press and up at the next; elsewhere each press is both. */
const capsLockTriggers: Record<Platform, string> = { macOS: 'keyup|keydown', windows: 'keydown' }

/**
 * Turns a key event into at most one command. A key held down runs one a frame at most; each press of its own counts,
 * however busy the page is: a lost arrow would give the next stars to the wrong photograph.
 */
export function createKeyHandler(
  rows: () => GroupedShortcuts,
  tokens: () => WhenTokens,
  run: RunCommand,
): (event: KeyboardEvent) => void {
  let ranInThisFrame = false
  const peeks = new Map<string, number>()
  const holds = new Map<string, { pressStartedAt: number; lastFiredAt: number }>()

  return event => {
    if (!event.key) return
    const key = pressedKey(event)
    const group = rows().get(key) ?? []
    const options = { triggeredByAccelerator: true, accelerator: event.key }
    if (event.type === 'keyup') {
      holds.delete(key)
      const peek = group.find(row => row.holdPeek)
      if (peek) {
        const pressedAt = peeks.get(key)
        peeks.delete(key)
        if (pressedAt === undefined || Date.now() - pressedAt < PEEK_THRESHOLD) return
        event.preventDefault()
        return run(peek.action, options)
      }
    }
    if (event.defaultPrevented || (ranInThisFrame && event.repeat)) return // a slider or list has answered it
    if (isAnyContextMenuOpen() || isEditableElement(event.target)) return
    const row = group.find(
      ({ trigger = 'keydown', modifiers, when }) =>
        trigger.split('|').includes(event.type) &&
        matchesModifiers(event, modifiers) &&
        evaluateWhenExpression(tokens(), when),
    )
    if (!row || (row.holdRepeat && !shouldFireHeldKey(key, event.repeat))) return
    event.preventDefault()
    if (row.holdPeek) {
      if (event.repeat) return
      peeks.set(key, Date.now())
    }
    ranInThisFrame = true
    requestAnimationFrame(() => {
      ranInThisFrame = false
    })
    run(row.action, options)
  }

  function shouldFireHeldKey(key: string, repeat: boolean): boolean {
    const now = Date.now()
    const held = holds.get(key)
    if (!repeat || !held) {
      holds.set(key, { pressStartedAt: now, lastFiredAt: now })
      return !repeat
    }
    if (now - held.pressStartedAt < HOLD_DELAY || now - held.lastFiredAt < HOLD_INTERVAL) return false
    held.lastFiredAt = now
    return true
  }
}

/**
 * Whether an event is the key of a command that a view answers itself ("manual"). Capitals mean the same, and a key may
 * come up after its modifiers.
 */
export function isKeyOf(event: KeyboardEvent, combination: AcceleratorString, platform: Platform): boolean {
  const { key, modifiers } = parseAccelerator(combination, platform)
  if (!event.key || pressedKey(event) !== key) return false
  const { altKey, metaKey, ctrlKey } = event
  const held = { altKey, metaKey, ctrlKey, shiftKey: modifiers.includes('shift') }
  return event.type === 'keyup' || matchesModifiers(held, modifiers)
}

function matchesModifiers(
  event: Pick<KeyboardEvent, 'shiftKey' | 'altKey' | 'metaKey' | 'ctrlKey'>,
  modifiers: readonly string[],
): boolean {
  return (
    event.shiftKey === modifiers.includes('shift') &&
    event.altKey === modifiers.includes('alt') &&
    event.metaKey === modifiers.includes('cmd') &&
    event.ctrlKey === modifiers.includes('ctrl')
  )
}
