import { expect, test } from 'vitest'
import { createSpeedometer, imagesAhead } from './travel.ts'

test.each([
  ['three steps forward', [5, 6, 7, 8], 'fast'],
  ['a step back after them', [5, 6, 7, 8, 7], 'steady'],
  ['a jump', [5, 6, 7, 8, 20], 'steady'],
  ['two steps', [5, 6, 7], 'steady'],
])('%s: %s is %s', (_, path, speed) => {
  const measure = createSpeedometer()
  const speeds = path.slice(1).map((index, at) => measure(index, path[at]!, at * 500))
  expect(speeds.at(-1)).toBe(speed)
})

const images = Array.from('abcdefgh', id => ({ id }))
test.each([
  ['forward', 3, 2, 'steady', 'ecfbgh'],
  ['backward', 3, 4, 'steady', 'cebfa'],
  ['fast, at the end', 6, 5, 'fast', 'hf'],
  ['from nowhere', 0, null, 'steady', 'bcde'],
] as const)('looks ahead %s', (_, index, previous, speed, ids) => {
  expect(imagesAhead(images, index, previous, speed).join('')).toBe(ids)
})
