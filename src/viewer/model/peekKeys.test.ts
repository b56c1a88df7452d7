import { expect, test } from 'vitest'
import { createPeekKeys } from './peekKeys.ts'

const down = (timeStamp: number, repeat = false) => ({ type: 'keydown', timeStamp, repeat })
const up = (timeStamp: number) => ({ type: 'keyup', timeStamp, repeat: false })

test.each([
  ['a tap zooms in', false, [down(0), up(100)], true],
  ['a tap zooms out, however long it takes', true, [down(0), down(300, true), up(900)], false],
  ['a key held down only peeks', false, [down(0), down(250, true), up(300)], false],
])('%s', (_, zoomed, events, expected) => {
  let isZoomed = zoomed
  const keys = createPeekKeys({
    zoomOf: () => () => {
      isZoomed = !isZoomed
    },
    isZoomed: () => isZoomed,
    leave: () => {
      isZoomed = false
    },
  })
  for (const event of events) keys.handle({ ...event, preventDefault() {} } as KeyboardEvent)
  expect(isZoomed).toBe(expected)
})
