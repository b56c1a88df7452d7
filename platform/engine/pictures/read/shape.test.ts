import { expect, test } from 'vitest'
import { partShown } from './shape.ts'

test.each([
  ['the same in another scale', [6024, 4016], [1616, 1080], [0, 0, 6024, 4016]],
  ['16:9', [6000, 4000], [1616, 909], [0, 312, 6000, 3375]],
  ['a square', [6000, 4000], [1080, 1080], [1000, 0, 4000, 4000]],
])('a camera set to %s shows the middle of what its sensor sees', (_, whole, shown, expected) => {
  const [[width, height], [across, down]] = [whole, shown] as [[number, number], [number, number]]
  const part = partShown({ width, height }, { width: across, height: down })
  expect([part.left, part.top, part.width, part.height]).toEqual(expected)
})
