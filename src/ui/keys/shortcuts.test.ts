/*
 * Tests the way of a combination from its text to what is drawn: splitting, labels for each
 * system, translation, and the grouping of several combinations into parts and ranges.
 */
import { describe, expect, test } from 'vitest'
import type { Translate } from '../locales/useTranslation.ts'
import { buildShortcutCombos, buildShortcutKeyParts, type KeyPartOptions, toKeyRange } from './keyParts.ts'
import { formatShortcutForDisplay, parseShortcut, shortcutKeyLabel } from './shortcuts.ts'

// The last name that is not blank is the key, so "Shift+" gives Shift as a key without modifiers.
test.each([
  ['CmdOrCtrl+Shift+Up', { key: 'Up', modifiers: ['CmdOrCtrl', 'Shift'] }],
  ['CmdOrCtrl + K', { key: 'K', modifiers: ['CmdOrCtrl'] }],
  ['Shift+', { key: 'Shift', modifiers: [] }],
  ['', { key: undefined, modifiers: [] }],
])('splits "%s"', (shortcut, parts) => expect(parseShortcut(shortcut)).toEqual(parts))

// Modifiers are shown in a fixed order, not as written: Shift+CmdOrCtrl+A becomes Ctrl+Shift+A on
// Windows.
test.each([
  ['Shift+CmdOrCtrl+A', 'shift⌘A', 'Ctrl+Shift+A'],
  ['OptionOrAlt+Down', '⌥↓', 'Alt+↓'],
  ['CmdOrShift+num1', '⌘1', 'Shift+1'],
  ['VoidOrCtrl+num1', '1', 'Ctrl+1'],
  ['Escape', 'esc', 'esc'],
  ['numadd', '+', '+'],
  ['\\', '\\', '\\'],
  ['F5', 'F5', 'F5'],
])('shows %s as %s, on Windows as %s', (shortcut, mac, windows) => {
  expect(formatShortcutForDisplay(shortcut, undefined, 'macOS').comboString).toBe(mac)
  expect(formatShortcutForDisplay(shortcut, undefined, 'windows').comboString).toBe(windows)
})

test('keys with a name are translated', () => {
  // Returns the message id in brackets, which shows what went through translation and what did
  // not.
  const t = ((id: string) => `[${id}]`) as Translate
  expect(shortcutKeyLabel('Space', t)).toBe('[shortcuts.key.space]')
  expect(shortcutKeyLabel('Space')).toBe('Space')
  // Modifiers are sorted before they are translated, so Ctrl still comes first. "A" has no message
  // and stays as it is.
  const shown = formatShortcutForDisplay('Shift+CmdOrCtrl+A', t, 'windows').comboString
  expect(shown).toBe('[shortcuts.key.ctrl]+[shortcuts.key.shift]+A')
})

describe('the parts of several combinations', () => {
  // Windows is used because its "+" makes the delimiters visible in the expected values.
  const records = (...shortcuts: string[]) =>
    shortcuts.map(text => formatShortcutForDisplay(text, undefined, 'windows'))
  const stars = records('num1', 'num2', 'num3', 'num4', 'num5')
  const withCtrl = records('Ctrl+1', 'Ctrl+2', 'Ctrl+3', 'Ctrl+x')
  const caps: KeyPartOptions = { combineModifiers: true, combineKeyParts: true }

  // Each row has the combinations, the options and the values of the parts in order. Left and
  // Right stay apart even with all keys on one cap, as two keys make no range.
  test.each([
    ['nothing', [], {}, []],
    ['a range on one cap', stars, caps, ['1-5']],
    ['a range written out', stars, {}, ['1', '-', '5']],
    ['two keys stay two', records('Left', 'Right'), caps, ['←', '/', '→']],
    ['different modifiers', records('Down', 'Shift+Down'), caps, ['↓', '/', 'Shift', '+', '↓']],
    ['shared modifiers once', withCtrl, { combineModifiers: true }, ['Ctrl', '+', '1', '-', '3', '/', 'X']],
    ['shared modifiers each time', records('Ctrl+a', 'Ctrl+c'), {}, ['Ctrl', '+', 'A', '/', 'Ctrl', '+', 'C']],
  ])('%s', (_, shortcuts, options, values) => {
    expect(buildShortcutKeyParts(shortcuts, options).map(({ value }) => value)).toEqual(values)
  })

  test('apart', () => {
    const combos = buildShortcutCombos(records('Ctrl+a', 'Ctrl+c'))
    expect(combos.map(combo => combo.map(({ value }) => value).join(''))).toEqual(['Ctrl+A', 'Ctrl+C'])
  })
})

test('ranges take the place of their first key', () => {
  // The run 1 to 3 stands where "1" was, after x; a and b are too few for a range and keep their
  // order.
  expect(toKeyRange(['x', '3', '2', '1', 'b', 'a']).map(({ value }) => value)).toEqual(['x', '1-3', 'b', 'a'])
})
