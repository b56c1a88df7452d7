import type { AcceleratorString } from './accelerators.ts'

/** Keys by their place on the keyboard. Others, such as Escape and Enter, cannot be given to a command. */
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

type Pressed = Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

/** What somebody has pressed, as combinations are stored; nothing as long as only modifiers are down. */
export function capturedCombination(event: Pressed): AcceleratorString | undefined {
  const key = keyNames[event.code]
  if (!key) return undefined
  const modifiers = [event.ctrlKey && 'Ctrl', event.metaKey && 'Cmd', event.altKey && 'Alt', event.shiftKey && 'Shift']
  return [...modifiers, key].filter(Boolean).join('+')
}

/**
 * Gives a command another combination. Whoever has that one gets the former combination in exchange: of several the
 * first, in the order of the commands.
 */
export function rebind(
  combinations: Readonly<Record<string, AcceleratorString>>,
  id: string,
  combo: AcceleratorString,
  shownAs: (combo: AcceleratorString) => string,
): { id: string; combo: AcceleratorString }[] {
  const displaced = Object.keys(combinations).find(other => shownAs(combinations[other]!) === shownAs(combo))
  const exchange = displaced && displaced !== id ? [{ id: displaced, combo: combinations[id]! }] : []
  return [...exchange, { id, combo }]
}
