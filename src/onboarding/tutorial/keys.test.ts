/*
 * Checks the demo's shortcuts from key press to result: presses are written as text, turned into
 * commands, and then either applied to the tutorial's photographs or compared with the expected
 * rating.
 */
import { expect, test } from 'vitest'
import { demoCommandOf, demoMove } from './keys.ts'
import { demoPhotos, demoScenePhotos } from './photographs.ts'

/**
 * 'Ctrl+Alt+0' becomes the key '0' with two modifiers set; the last part is the key.
 */
const press = (text: string) => {
  const keys = text.split('+')
  const key = keys.pop()!
  const pressed = {
    key,
    ctrlKey: keys.includes('Ctrl'),
    altKey: keys.includes('Alt'),
    shiftKey: keys.includes('Shift'),
  }
  return demoCommandOf(pressed as unknown as KeyboardEvent)
}

// Covers the ends of the list, photographs without scenes, and a gap in the scenes: right from S4
// leads to S6.
test.each([
  ['photo-3', 'ArrowDown', 'photo-4'],
  ['photo-1', 'ArrowUp', 'photo-1'],
  ['photo-10', 'ArrowDown', 'photo-10'],
  ['photo-3', 'ArrowRight', 'photo-3'],
  ['S2-R1', 'ArrowRight', 'S3-R1'],
  ['S4-R5', 'ArrowRight', 'S6-R1'],
  ['S3-R2', 'ArrowLeft', 'S2-R1'],
  ['S1-R4', 'ArrowLeft', 'S1-R4'],
  ['S1-R6', 'ArrowDown', 'S2-R1'],
])('from %s %s leads to %s', (from, key, to) => {
  const images = from.startsWith('photo') ? demoPhotos : demoScenePhotos
  const command = press(key)
  const moved = command && 'move' in command && demoMove(images, images.find(({ id }) => id === from)!, command)
  expect((moved || undefined)?.id).toBe(to)
})

test.each([
  ['3', { rating: 3 }],
  ['P', { color: 'purple' }],
  ['x', { tagged: false }],
  ['Ctrl+Alt+0', { rating: undefined, color: undefined }],
])('%s rates', (key, rate) => expect(press(key)).toEqual({ rate }))

// No command includes Shift, so the lookup finds nothing.
test('shortcuts for filters do nothing here', () => expect(press('Shift+3')).toBeUndefined())
