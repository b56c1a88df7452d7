/*
 * Checks how key events become key names and combinations on keyboards of several languages, and
 * how a command takes over keys that another one has. The events are plain objects with just the
 * fields that matter, laid over a set of released modifiers. The same press is read in different
 * ways: as one combination to store, as one key, or as a list of everything it can mean.
 */
import { expect, test } from 'vitest'
import { capturedCombination, pressedCombinations, pressedKey, rebind } from './capturedKeys.ts'

/**
 * Stands in for getModifierState with NumLock on and every other state off, AltGr included.
 */
const isLocked = (state: string): boolean => state === 'NumLock'
const none = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false }

// A plus sign is stored as "numadd" from the number pad and from the main keys alike, because +
// separates the parts of a combination. A modifier alone, Escape and a dead key give nothing to
// store.
test.each([
  [{ key: 'A', code: 'KeyA', shiftKey: true, ctrlKey: true }, 'Ctrl+Shift+A'],
  [{ key: 'End', code: 'Numpad1' }, '1'],
  [{ key: '+', code: 'NumpadAdd', metaKey: true }, 'Cmd+numadd'],
  [{ key: 'Shift', code: 'ShiftLeft', shiftKey: true }, undefined],
  [{ key: 'Escape', code: 'Escape' }, undefined],
  // on a German keyboard
  [{ key: 'z', code: 'KeyY' }, 'Z'],
  [{ key: '+', code: 'BracketRight' }, 'numadd'],
  [{ key: 'ü', code: 'BracketLeft' }, 'Ü'],
  [{ key: 'ß', code: 'Minus' }, 'ß'],
  [{ key: 'Dead', code: 'Equal' }, undefined],
])('%o is stored as %s', (pressed, expected) => {
  expect(capturedCombination({ ...none, ...pressed })).toBe(expected)
})

// The place on the keyboard decides in some cases and the sign in others: Shift and 2 stays "2"
// although it writes @, while AltGr and 8 gives "[". On the number pad, End means "1" while
// NumLock is on and "end" while it is off.
test.each([
  ['US, Shift and 2', { key: '@', code: 'Digit2', shiftKey: true }, '2'],
  ['US, Shift and -', { key: '_', code: 'Minus', shiftKey: true }, '-'],
  ['German, Shift and 6', { key: '&', code: 'Digit6', shiftKey: true }, '6'],
  ['German, Shift and +', { key: '*', code: 'BracketRight', shiftKey: true }, '*'],
  ['German, AltGr and 8', { key: '[', code: 'Digit8', getModifierState: () => true }, '['],
  ['German, on the number pad', { key: ',', code: 'NumpadDecimal' }, '.'],
  [
    'Linux, Shift and 1 on the number pad',
    { key: 'End', code: 'Numpad1', shiftKey: true, getModifierState: isLocked },
    '1',
  ],
  ['1 on the number pad while it is not locked', { key: 'End', code: 'Numpad1', getModifierState: () => false }, 'end'],
  ['French, without Shift', { key: '&', code: 'Digit1' }, '1'],
  ['Greek', { key: 'χ', code: 'KeyX' }, 'x'],
  ['Mac, Option and K', { key: '˚', code: 'KeyK', altKey: true }, 'k'],
])('%s', (_, event, key) => expect(pressedKey({ ...none, ...event })).toBe(key))

// The reading with the modifiers comes first, then the sign without them, so Shift and = can match
// a command for "+" too. In the case of the number pad the event reports no Shift; it follows from
// the key End while NumLock is on.
test.each([
  ['US, Shift and =', 'windows', { key: '+', code: 'Equal', shiftKey: true }, ['shift =', '+']],
  ['German, Shift and 0', 'windows', { key: '=', code: 'Digit0', shiftKey: true }, ['shift 0', '=']],
  ['German Mac, Option and 5', 'macOS', { key: '[', code: 'Digit5', altKey: true }, ['alt 5', '[']],
  [
    'Shift and 1 on the number pad',
    'windows',
    { key: 'End', code: 'Numpad1', getModifierState: isLocked },
    ['shift 1'],
  ],
  ['Alt and -', 'windows', { key: '-', code: 'Minus', altKey: true }, ['alt -']],
  ['Shift and T', 'windows', { key: 'T', code: 'KeyT', shiftKey: true }, ['shift t']],
] as const)('%s can mean the sign as well', (_, platform, event, expected) => {
  // Writes each reading as words, such as "shift =". Ctrl and Cmd are left out, so a difference in
  // them would not show here.
  const said = pressedCombinations({ ...none, ...event }, platform).map(({ key, shiftKey, altKey }) =>
    [shiftKey && 'shift', altKey && 'alt', key].filter(Boolean).join(' '),
  )
  expect(said).toEqual(expected)
})

test('a command that loses its keys gets the former ones in exchange', () => {
  const others = {
    ship: 'CmdOrCtrl+E',
    'invert-selection': 'Shift+CmdOrCtrl+O',
    'quit-tessary': 'CmdOrCtrl+Q',
  }
  const combinations = { 'tag-image': 'T', 'reject-image': 'X', 'reset-loupe-view': 'Escape', ...others }
  // Unless told otherwise, the command that gets new keys is tag-image, whose former key is T.
  const change = (combo: string, id = 'tag-image') => rebind(combinations, id, combo, 'windows')
  expect(change('x')).toEqual([
    { id: 'reject-image', combo: 'T' },
    { id: 'tag-image', combo: 'x' },
  ])
  // Its own key in another case is no conflict, so no other command changes.
  expect(change('t')).toEqual([{ id: 'tag-image', combo: 't' }])
  // On Windows, CmdOrCtrl+E and Ctrl+E are the same keys, so ship loses them and gets T.
  expect(change('Ctrl+E')[0]).toEqual({ id: 'ship', combo: 'T' })
  expect(change('Ctrl+Shift+O')[0]).toEqual({ id: 'invert-selection', combo: '' }) // no list would show the letter
  expect(change('Ctrl+Q')[0]).toEqual({ id: 'quit-tessary', combo: '' }) // a letter would quit the program
  // The former key is Escape this time, and quit-tessary does not get that either.
  expect(change('Ctrl+Q', 'reset-loupe-view')[0]).toEqual({ id: 'quit-tessary', combo: '' })
})
