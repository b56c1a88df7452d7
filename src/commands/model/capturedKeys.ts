import {
  type AcceleratorString,
  areSameKeys,
  isTyped,
  type Platform,
  toAcceleratorKey,
} from '../../ui/keys/accelerators.ts'
import { isEditable } from './shortcutSections.ts'
import { type CommandId, defaultCombo, defaultKeyboardShortcuts } from './table.ts'

/** Names of keys by their place on the keyboard. Other keys, such as Escape and Enter, cannot be given to a command. */
const keyNames: Record<string, string> = {
  ...Object.fromEntries([...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map(letter => [`Key${letter}`, letter])),
  ...Object.fromEntries(
    [...'0123456789'].flatMap(digit => [
      [`Digit${digit}`, digit],
      [`Numpad${digit}`, digit],
    ]),
  ),
  NumpadAdd: 'numadd',
  NumpadSubtract: '-',
  NumpadMultiply: '*',
  NumpadDivide: '/',
  NumpadDecimal: '.',
  Space: 'Space',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Backquote: '`',
  Comma: ',',
  Period: '.',
  Slash: '/',
  ArrowDown: 'Down',
  ArrowUp: 'Up',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
}

type Pressed = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'> &
  Partial<Pick<KeyboardEvent, 'getModifierState'>>

/** The signs that a US keyboard types with Shift, and below them the signs of the same keys without it. */
const shifted = '!@#$%^&*()~_+:<>?{}"|'
const unshifted = "1234567890`-=;,./[]'\\"

/**
 * Returns the digit of a number pad key that was pressed with Shift. Shift turns a locked number pad into arrows,
 * "Home" and "End", but the user means the digit. Windows then reports that Shift is up.
 */
const shiftedDigit = (event: Pressed): string | undefined =>
  event.key.length > 1 && event.getModifierState?.('NumLock') ? /^Numpad(\d)$/.exec(event.code ?? '')?.[1] : undefined

/**
 * Returns the key that the user means, in lower case. On each keyboard, that is the key with this sign on it. The
 * exception are signs that the table does not know, because Shift, Option or another alphabet produced them: then the
 * place of the key counts. Shift and 2, for example, types a quotation mark on a German keyboard.
 */
export function pressedKey(event: Pressed): string {
  const { key, code = '', shiftKey } = event
  const [, kind, cap] = /^(Key|Digit)(.)$/.exec(code) ?? []
  const isLatin = /^[ -~]$/.test(key)
  if (cap && (kind === 'Digit' || !isLatin) && !event.getModifierState?.('AltGraph')) return cap.toLowerCase()
  const digit = shiftedDigit(event)
  if (digit) return digit
  if (code === 'NumpadDecimal' && key === ',') return '.'
  const plain = shiftKey && isLatin ? unshifted[shifted.indexOf(key)] : undefined
  return plain && (!code || keyNames[code] === plain) ? plain : key.toLowerCase()
}

export type PressedModifiers = Pick<KeyboardEvent, 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

/**
 * Returns what a key press can mean, the likelier meaning first. A sign that needs Shift, or Option on a Mac, also
 * counts without them: "+" is Shift and "=" on a US keyboard, and "[" is Option and 5 on a German Mac.
 */
export function pressedCombinations(event: Pressed, platform: Platform): ({ key: string } & PressedModifiers)[] {
  const { key, ctrlKey, metaKey, altKey } = event
  const shiftKey = event.shiftKey || !!shiftedDigit(event)
  const combination = { key: pressedKey(event), ctrlKey, metaKey, altKey, shiftKey }
  const isMadeByAlt = altKey && platform === 'macOS'
  if (!/^[!-/:-@[-`{-~]$/.test(key) || !(shiftKey || isMadeByAlt)) return [combination]
  return [combination, { ...combination, key, altKey: altKey && !isMadeByAlt, shiftKey: false }]
}

/**
 * Returns the pressed keys in the form in which combinations are stored, or undefined while only modifiers are down.
 */
export function capturedCombination(event: Pressed): AcceleratorString | undefined {
  const key = keyNames[event.code]?.length === 1 ? signOf(event) : keyNames[event.code]
  if (!key) return undefined
  const modifiers = [event.ctrlKey && 'Ctrl', event.metaKey && 'Cmd', event.altKey && 'Alt']
  if (event.shiftKey || shiftedDigit(event)) modifiers.push('Shift')
  return [...modifiers, key].filter(Boolean).join('+')
}

/** Returns the sign of a key, or undefined for a key that waits for the letter that gets its accent. */
function signOf(event: Pressed): string | undefined {
  if (event.code.startsWith('Numpad')) return keyNames[event.code]
  const sign = pressedKey(event)
  if (sign.length > 1) return undefined
  return toAcceleratorKey(sign === 'ß' ? sign : sign.toUpperCase())
}

/**
 * Gives a command another combination. If another command has that combination, it gets the former one in exchange; of
 * several, the first in the order of the commands. A command that no list shows and that had a modifier never gets a
 * key that is typed for other reasons: "Quit" or "Close tab" is then left without a key.
 */
export function rebind(
  combinations: Readonly<Record<string, AcceleratorString>>,
  id: string,
  combo: AcceleratorString,
  platform: Platform,
): { id: string; combo: AcceleratorString }[] {
  const displaced = Object.keys(combinations).find(other => areSameKeys(combinations[other]!, combo, platform))
  if (!displaced || displaced === id) return [{ id, combo }]
  const former = combinations[id]!
  const usualCombo = (id: string) => defaultCombo(defaultKeyboardShortcuts[id as CommandId], platform)
  const isLost = isTyped(former, platform) && !isEditable(displaced) && !isTyped(usualCombo(displaced), platform)
  return [
    { id: displaced, combo: isLost ? '' : former },
    { id, combo },
  ]
}
