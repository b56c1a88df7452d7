/*
 * Checks which thumbnails form one group, and in which order the corners of a group's outline are
 * visited.
 */
import { expect, test } from 'vitest'
import { groupTouchingRects, rectsToOutlinePoints } from './sceneOutline.ts'

/**
 * Thumbnails are 10 wide, so those in `row` are 2 apart. Below them, y = 14 leaves a distance of
 * 4, which touches, and y = 15 leaves 5, which no longer does.
 */
const at = (x: number, y: number) => ({ x, y, width: 10, height: 10 })
const row = [at(0, 0), at(12, 0), at(24, 0)]

test.each([
  ['side by side', row, 1],
  ['in the next row, close enough', [...row, at(0, 14)], 1],
  ['in the next row, too far away', [...row, at(0, 15)], 2],
  ['the last one joins the first two', [at(0, 0), at(20, 0), at(10, 0)], 1],
  ['none', [], 0],
])('thumbnails %s', (_, rects, expected) => expect(groupTouchingRects(rects)).toHaveLength(expected))

test.each([
  ['one', [at(0, 0)], '0,0 10,0 10,10 0,10'],
  [
    'across a row break',
    [at(0, 0), at(10, 0), at(20, 0), at(0, 10)],
    '0,0 10,0 20,0 30,0 30,10 20,10 10,10 10,20 0,20 0,10',
  ],
])('the outline of %s', (_, rects, expected) => {
  expect(
    rectsToOutlinePoints(rects)
      .map(({ x, y }) => `${x},${y}`)
      .join(' '),
  ).toBe(expected)
})
