import { platform } from '../core/platform.ts'
import {
  type AcceleratorString,
  type KeyCombination,
  type Platform,
  parseAccelerator,
} from '../ui/keys/accelerators.ts'
import { isMenuOpen } from '../ui/keys/nextKey.ts'
import { isEditableElement } from '../ui/keys/textFields.ts'
import { type PressedModifiers, pressedCombinations } from './model/capturedKeys.ts'
import { defaultCombo, defaultKeyboardShortcuts, type ShortcutDefinition } from './model/table.ts'
import { evaluateWhenExpression, type WhenTokens } from './model/when.ts'

export interface RunOptions {
  triggeredByAccelerator?: boolean
  accelerator?: string
  /** A key that shows the other state while it is down has come up. */
  isRelease?: boolean
}
export type RunCommand = (action: string, options: RunOptions) => void
export type BrowserGrouped = Map<string, (Omit<ShortcutDefinition, 'combo'> & KeyCombination)[]>

const HOLD_DELAY = 400
const HOLD_INTERVAL = 250
const PEEK_THRESHOLD = 250

/** The rows that the page's key handler runs, by key, in the order of the table. */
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

/** On a Mac this key goes down at one press and up at the next; elsewhere each press is both. */
const capsLockTriggers: Record<Platform, string> = { macOS: 'keyup|keydown', windows: 'keydown' }

interface KeyHandling {
  rows: () => BrowserGrouped
  tokens: () => WhenTokens
  /** The keys of a command that does not exist yet are free for others. */
  isProvided: (action: string) => boolean
  run: RunCommand
}

/**
 * Turns a key event into at most one command. A key held down runs one a frame at most; each press of its own counts,
 * however busy the page is: a lost arrow would give the next stars to the wrong photograph.
 */
export function createKeyHandler({ rows, tokens, isProvided, run }: KeyHandling): (event: KeyboardEvent) => void {
  let ranInThisFrame = false
  /** By their places on the keyboard: the modifiers that made the sign may be up before the key. */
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
    } else if (!event.repeat) peeks.delete(place) // the key came up in another window
    if (event.defaultPrevented || (ranInThisFrame && event.repeat)) return // a slider or list has answered it
    if (isMenuOpen() || isEditableElement(event.target)) return
    const row = rowFor(event)
    if (!row || (row.holdRepeat && !shouldFireHeldKey(place, event.repeat))) return
    event.preventDefault()
    if (event.repeat && row.action.startsWith('TOGGLE_')) return // a held key would switch to and fro
    if (row.holdPeek) peeks.set(place, { action: row.action, pressedAt: event.timeStamp })
    ranInThisFrame = true
    requestAnimationFrame(() => {
      ranInThisFrame = false
    })
    run(row.action, options)
  }

  function rowFor(event: KeyboardEvent) {
    for (const pressed of pressedCombinations(event, platform)) {
      const row = rows()
        .get(pressed.key)
        ?.find(
          ({ action, trigger = 'keydown', modifiers, when }) =>
            trigger.split('|').includes(event.type) &&
            matchesModifiers(pressed, modifiers) &&
            isProvided(action) &&
            evaluateWhenExpression(tokens(), when),
        )
      if (row) return row
    }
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

/**
 * Whether an event is the key of a command that a view answers itself ("manual"). Capitals mean the same, and a key may
 * come up after its modifiers.
 */
export function isKeyOf(event: KeyboardEvent, combination: AcceleratorString, platform: Platform): boolean {
  const { key, modifiers } = parseAccelerator(combination, platform)
  const pressed = event.key ? pressedCombinations(event, platform).find(press => press.key === key) : undefined
  if (!pressed || event.type === 'keyup') return !!pressed
  return matchesModifiers({ ...pressed, shiftKey: modifiers.includes('shift') }, modifiers)
}

/** As the key handler compares them: with these modifiers, and no others. */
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
