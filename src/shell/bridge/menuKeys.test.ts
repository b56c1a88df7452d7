import { expect, test } from 'vitest'
import { findMenuItem } from './menuKeys.ts'

const none = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false, code: '' }
const item = (accelerator: string, more = {}) => ({ action: accelerator, accelerator, ...more })
const menu = [
  { label: 'File', submenu: [item('CmdOrCtrl+N', { enabled: false }), { submenu: [item('CmdOrCtrl+Shift+Z')] }] },
  {
    label: 'View',
    submenu: [item('CmdOrCtrl++'), item('Alt+1'), item('Backspace')],
  },
  { label: 'Off', enabled: false, submenu: [item('F9')] },
]

test.each<[string, Partial<KeyboardEvent>, string | undefined]>([
  ['a key with two modifiers', { key: 'Z', code: 'KeyZ', ctrlKey: true, shiftKey: true }, 'CmdOrCtrl+Shift+Z'],
  ['one of the modifiers missing', { key: 'z', code: 'KeyZ', ctrlKey: true }, undefined],
  ['a disabled item', { key: 'n', code: 'KeyN', ctrlKey: true }, undefined],
  ['an item of a disabled menu', { key: 'F9' }, undefined],
  ['plus, which needs Shift', { key: '+', code: 'Equal', ctrlKey: true, shiftKey: true }, 'CmdOrCtrl++'],
  ['a digit that Alt turns into a symbol', { key: '¡', code: 'Digit1', altKey: true }, 'Alt+1'],
  [
    'a letter in a different place on a German keyboard',
    { key: 'Y', code: 'KeyZ', ctrlKey: true, shiftKey: true },
    undefined,
  ],
  ['a key without modifiers', { key: 'Backspace' }, 'Backspace'],
])('%s', (_, event, action) => {
  expect(findMenuItem(menu, { ...none, key: '', ...event }, false)?.action).toBe(action)
})

test('on a Mac, the Command key replaces Ctrl', () => {
  const event = { ...none, key: 'z', code: 'KeyZ', shiftKey: true, metaKey: true }
  expect([findMenuItem(menu, event, true)?.action, findMenuItem(menu, event, false)]).toEqual([
    'CmdOrCtrl+Shift+Z',
    undefined,
  ])
})
