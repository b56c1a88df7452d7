/*
 * Checks that one text for a combination gives the right menu text and the right event keys on
 * macOS and on Windows, and that a pressed "+" survives being written into such a text.
 */
import { expect, test } from 'vitest'
import { parseAccelerator, toAcceleratorKey, toPlatformAccelerator } from './accelerators.ts'

// The event key stands once in each row because it is the same on both systems; only menu texts
// and modifiers differ.
test.each([
  ['VoidOrCtrl+num1', 'num1', '1', [], 'Ctrl+num1', ['ctrl']],
  ['Shift+CmdOrCtrl+A', 'Shift+CmdOrCtrl+A', 'a', ['shift', 'cmd'], 'Shift+CmdOrCtrl+A', ['shift', 'ctrl']],
  ['CmdOrShift+num6', 'Cmd+num6', '6', ['cmd'], 'Shift+num6', ['shift']],
  ['OptionOrAlt+Down', 'Option+Down', 'arrowdown', ['alt'], 'Alt+Down', ['alt']],
  ['CommandOrControl+,', 'CmdOrCtrl+,', ',', ['cmd'], 'CmdOrCtrl+,', ['ctrl']],
  ['numadd', 'numadd', '+', [], 'numadd', []],
] as const)('%s means the right keys on each system', (text, macMenu, key, mac, windowsMenu, windows) => {
  expect(toPlatformAccelerator(text, 'macOS')).toBe(macMenu)
  expect(toPlatformAccelerator(text, 'windows')).toBe(windowsMenu)
  expect(parseAccelerator(text, 'macOS')).toEqual({ key, modifiers: mac })
  expect(parseAccelerator(text, 'windows')).toEqual({ key, modifiers: windows })
})

test('a pressed "+" can be part of a combination', () => {
  // Written as "Shift++", the text would split at each "+" and leave Shift as the key.
  const combination = `Shift+${toAcceleratorKey('+')}`
  expect(parseAccelerator(combination, 'windows')).toEqual({ key: '+', modifiers: ['shift'] })
  expect(['-', '=', 'A'].map(toAcceleratorKey)).toEqual(['-', '=', 'A'])
})
