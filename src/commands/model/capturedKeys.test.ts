import { expect, test } from 'vitest'
import { capturedCombination, rebind } from './capturedKeys.ts'

const none = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false }

test.each([
  [{ code: 'KeyA', shiftKey: true, ctrlKey: true }, 'Ctrl+Shift+A'],
  [{ code: 'Numpad1' }, '1'],
  [{ code: 'NumpadAdd', metaKey: true }, 'Cmd+numadd'],
  [{ code: 'ShiftLeft', shiftKey: true }, undefined],
  [{ code: 'Escape' }, undefined],
])('%o is stored as %s', (pressed, expected) => {
  expect(capturedCombination({ ...none, ...pressed })).toBe(expected)
})

test('a command whose keys are taken gets the former ones', () => {
  const combinations = { 'tag-image': 'T', 'reject-image': 'X', 'untag-image': 'U' }
  const change = (combo: string) => rebind(combinations, 'tag-image', combo, shown => shown.toLowerCase())
  expect(change('x')).toEqual([
    { id: 'reject-image', combo: 'T' },
    { id: 'tag-image', combo: 'x' },
  ])
  expect(change('t')).toEqual([{ id: 'tag-image', combo: 't' }])
})
