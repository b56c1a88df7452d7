import { finishNow } from '../core/afterPaint.ts'
import { platform } from '../core/platform.ts'
import {
  type AcceleratorString,
  type KeyCombination,
  type Platform,
  parseAccelerator,
} from '../ui/keys/accelerators.ts'
import { isMenuOpen } from '../ui/keys/focusReturn.ts'
import { isEditableElement } from '../ui/keys/textFields.ts'
import { type PressedModifiers, pressedCombinations } from './model/capturedKeys.ts'
import { defaultCombo, defaultKeyboardShortcuts, type ShortcutDefinition } from './model/table.ts'
import { evaluateWhenExpression, type WhenTokens } from './model/when.ts'
import { isStep } from './runCommand.ts'

interface RunOptions {
  triggeredByAccelerator?: boolean
  accelerator?: string
  /** Whether the key was released. Some keys show the other state only while they are held. */
  isRelease?: boolean
}
type RunCommand = (action: string, options: RunOptions) => void
export type BrowserGrouped = Map<string, (Omit<ShortcutDefinition, 'combo'> & KeyCombination)[]>

const HOLD_DELAY = 400
const HOLD_INTERVAL = 250
const PEEK_THRESHOLD = 250

/** Groups the commands of the page's key handler by key, in the order of the table. */
export function groupShortcuts(platform: Platform, overrides: Readonly<Record<string, string>> = {}): BrowserGrouped {
  const groups: BrowserGrouped = new Map()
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

/** On a Mac, the first press of this key sends "keydown" and the next one "keyup". Elsewhere, each press sends both. */
const capsLockTriggers: Record<Platform, string> = { macOS: 'keyup|keydown', windows: 'keydown' }

interface KeyHandling {
  rows: () => BrowserGrouped
  tokens: () => WhenTokens
  /** Whether a command exists already. If not, its keys are free for others. */
  isProvided: (action: string) => boolean
  run: RunCommand
}

/**
 * Turns a key event into at most one command. A held key runs at most one command in each frame, but every separate
 * press counts, however busy the page is: if an arrow were lost, the next stars would go to the wrong photograph.
 */
export function createKeyHandler({ rows, tokens, isProvided, run }: KeyHandling): (event: KeyboardEvent) => void {
  let ranInThisFrame = false
  /**
   * Held keys, by their place on the keyboard, because the modifiers that produced the sign may be released before the
   * key.
   */
  const peeks = new Map<string, { action: string; pressedAt: number }>()
  const holds = new Map<string, { pressStartedAt: number; lastFiredAt: number }>()

  return event => {
    if (!event.key) return
    const place = event.code || event.key
    const options = { triggeredByAccelerator: true, accelerator: event.key }
    if (event.type === 'keyup') {
      holds.delete(place)
      const peek = peeks.get(place)
      peeks.delete(place)
      if (peek) {
        if (event.timeStamp - peek.pressedAt < PEEK_THRESHOLD) return
        event.preventDefault()
        return run(peek.action, { ...options, isRelease: true })
      }
    } else if (!event.repeat) peeks.delete(place) // the key was released in another window
    if (event.defaultPrevented || (ranInThisFrame && event.repeat)) return // a slider or list has already handled it
    if (isMenuOpen() || isEditableElement(event.target)) return
    const row = rowFor(event)
    if (!row || (row.holdRepeat && !shouldFireHeldKey(place, event.repeat))) return
    event.preventDefault()
    if (event.repeat && row.action.startsWith('TOGGLE_')) return // a held key would keep switching back and forth
    if (row.holdPeek) peeks.set(place, { action: row.action, pressedAt: event.timeStamp })
    ranInThisFrame = true
    requestAnimationFrame(() => {
      ranInThisFrame = false
    })
    run(row.action, options)
  }

  /**
   * Returns what the key means now. The last key may still change that: it may have left the end of the shoot, or zoomed
   * in. Only a step to another photograph does not wait for it.
   */
  function rowFor(event: KeyboardEvent) {
    const possible = pressedCombinations(event, platform).flatMap(pressed =>
      (rows().get(pressed.key) ?? []).filter(
        ({ action, trigger = 'keydown', modifiers }) =>
          trigger.split('|').includes(event.type) && matchesModifiers(pressed, modifiers) && isProvided(action),
      ),
    )
    if (!possible.length) return undefined
    const find = (now = tokens()) => possible.find(({ when }) => evaluateWhenExpression(now, when))
    const row = find()
    if (row && isStep(row.action)) return row
    finishNow()
    return find()
  }

  function shouldFireHeldKey(place: string, repeat: boolean): boolean {
    const now = Date.now()
    const held = holds.get(place)
    if (!repeat || !held) {
      holds.set(place, { pressStartedAt: now, lastFiredAt: now })
      return !repeat
    }
    if (now - held.pressStartedAt < HOLD_DELAY || now - held.lastFiredAt < HOLD_INTERVAL) return false
    held.lastFiredAt = now
    return true
  }
}

/** Whether a key press is for a command that a view handles itself ("manual"). Capital letters count too. */
export function isKeyOf(event: KeyboardEvent, combination: AcceleratorString, platform: Platform): boolean {
  const { key, modifiers } = parseAccelerator(combination, platform)
  const pressed = event.key ? pressedCombinations(event, platform).find(press => press.key === key) : undefined
  return !!pressed && matchesModifiers({ ...pressed, shiftKey: modifiers.includes('shift') }, modifiers)
}

/**
 * Whether an event is a press of exactly this combination, without other modifiers. The key handler compares in the
 * same way.
 */
export function isPressOf(event: KeyboardEvent, combination: AcceleratorString, platform: Platform): boolean {
  const { key, modifiers } = parseAccelerator(combination, platform)
  return pressedCombinations(event, platform).some(press => press.key === key && matchesModifiers(press, modifiers))
}

function matchesModifiers(event: PressedModifiers, modifiers: readonly string[]): boolean {
  return (
    event.shiftKey === modifiers.includes('shift') &&
    event.altKey === modifiers.includes('alt') &&
    event.metaKey === modifiers.includes('cmd') &&
    event.ctrlKey === modifiers.includes('ctrl')
  )
}
