import { expect, test } from 'vitest'
import { createPeekKeys } from './peekKeys.ts'

const down = (timeStamp: number, repeat = false) => ({ type: 'keydown', code: 'Space', timeStamp, repeat })
const up = (timeStamp: number, code = 'Space') => ({ type: 'keyup', code, timeStamp, repeat: false })

test.each([
  ['a tap zooms in', false, [down(0), up(100)], true],
  ['a tap zooms out, however long it takes', true, [down(0), down(300, true), up(900)], false],
  ['a key held down only peeks', false, [down(0), down(250, true), up(300)], false],
  ['another key that is released ends nothing', false, [down(0), up(300, 'KeyZ')], true],
])('%s', (_, zoomed, events, expected) => {
  let isZoomed = zoomed
  const keys = createPeekKeys({
    zoomOf: ({ type }) => {
      if (type === 'keyup') return // by then, the end of the shoot or a dialog may be on the screen
      return () => {
        isZoomed = !isZoomed
      }
    },
    isZoomed: () => isZoomed,
    leave: () => {
      isZoomed = false
    },
  })
  for (const event of events) {
    const preventDefault = () => expect(event.code).toBe('Space') // other keys belong to others
    keys.handle({ ...event, preventDefault } as KeyboardEvent)
  }
  expect(isZoomed).toBe(expected)
})
