/*
 * Checks the conversions between a picture as stored, its quarter turns and the space inside a
 * crop. All cases share one upright crop and a 600 by 400 photograph.
 */
import { expect, test } from 'vitest'
import { cropPixelFrame, cropsEqual, mapPointToCropSpace, mapRectToCropSpace, noCrop, rotateCropRect } from './crop.ts'

const crop = { left: 0.1, top: 0.2, right: 0.9, bottom: 0.7, angle: 0 }
const photograph = { width: 600, height: 400 }

test('a crop turns with its photograph, and back', () => {
  const turned = rotateCropRect(crop, 90)
  expect(cropsEqual(turned, { left: 0.3, top: 0.1, right: 0.8, bottom: 0.9, angle: 0 })).toBe(true)
  expect(cropsEqual(rotateCropRect(turned, -90), crop)).toBe(true)
})

// 0.1511 to 0.8489 of 600 is 418.7 pixels across and 400 down. Turned back by 10 degrees, that
// diagonal gives 418.7 · cos + 400 · sin = 481.8 wide, and 321.2 high.
test('a levelled crop has the size of its turned rectangle', () => {
  const levelled = { left: 0.1511, top: 0, right: 0.8489, bottom: 1, angle: 10 }
  const frame = cropPixelFrame(levelled, photograph)
  expect(frame.leveledCropWidthPx).toBeCloseTo(481.8, 0)
  expect(frame.leveledCropHeightPx).toBeCloseTo(321.2, 0)
})

// Points are given in the turned picture: at 90 degrees, (0.8, 0.1) is (0.1, 0.2) as stored, the
// crop's first corner, which the turn then puts at the top right.
test.each([
  ['the whole photograph changes nothing', noCrop, { x: 0.3, y: 0.6 }, 0, { x: 0.3, y: 0.6 }],
  ['the first corner of the crop', crop, { x: 0.1, y: 0.2 }, 0, { x: 0, y: 0 }],
  ['the same corner in a turned photograph', crop, { x: 0.8, y: 0.1 }, 90, { x: 1, y: 0 }],
  ['a crop without pixels', { ...crop, right: 0.1 }, { x: 0.8, y: 0.1 }, 0, { x: 0.5, y: 0.5 }],
])('a point in a crop: %s', (_, given, point, rotation, expected) => {
  const { x, y } = mapPointToCropSpace(given, point, photograph, rotation)
  expect([x, y]).toEqual([expect.closeTo(expected.x), expect.closeTo(expected.y)])
})

test('a face in a turned, cropped photograph keeps its other fields', () => {
  const face = { id: 'face', x: 0.3, y: 0.1, width: 0.5, height: 0.8 } // the same area as the crop
  const mapped = mapRectToCropSpace(crop, face, photograph, 90)
  expect(mapped).toMatchObject({
    id: 'face',
    x: expect.closeTo(0),
    width: expect.closeTo(1),
    height: expect.closeTo(1),
  })
})
