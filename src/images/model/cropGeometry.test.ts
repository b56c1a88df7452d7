/*
 * Checks the editing of a crop in pixels of the shown picture, from opening a stored crop through
 * levelling, ratios and drags to exporting it in fractions. Most cases export the frame or measure
 * its size, so they hold whatever steps led there. The stored picture is 600 by 400, and frames
 * must stay within the shown one.
 */
import { expect, test } from 'vitest'
import { isNoCrop, mapPointToCropSpace, swapSizeForRotation } from './crop.ts'
import {
  beforeLevelling,
  createCropGeometry,
  fitted,
  resized,
  toAngle,
  toAspectRatio,
  toExport,
} from './cropGeometry.ts'

const picture = { width: 600, height: 400 }

test.each([0, 90, 180, 270])('a levelled crop survives saving and opening, turned by %i degrees', rotation => {
  const shown = swapSizeForRotation(picture, rotation)
  const frame = toAngle(
    createCropGeometry({ left: 0.2, top: 0.3, right: 0.7, bottom: 0.8, angle: 0 }, shown, rotation),
    12,
  )
  const crop = toExport(frame)
  const again = createCropGeometry(crop, shown, rotation)
  expect(again.center.x).toBeCloseTo(frame.center.x)
  expect(again.center.y).toBeCloseTo(frame.center.y)
  expect(again.size.width).toBeCloseTo(frame.size.width)
  // and the large picture shows just that part
  const middle = { x: frame.center.x / shown.width, y: frame.center.y / shown.height }
  // The point is in fractions of the turned picture, but the size must be that of the stored one,
  // hence `picture` and not `shown`.
  const at = mapPointToCropSpace(crop, middle, picture, rotation)
  expect([at.x, at.y]).toEqual([expect.closeTo(0.5), expect.closeTo(0.5)])
})

test('no ratio and no level angle reaches beyond the photograph', () => {
  const whole = createCropGeometry(null, picture, 0)
  // A square as wide as the picture is 600 by 600. Fitting shrinks it by 1.5 to 400 by 400 around
  // the centre, so it runs from 100 to 500 of 600.
  expect(toExport(toAspectRatio(whole, 1))).toEqual({
    left: expect.closeTo(1 / 6),
    top: 0,
    right: expect.closeTo(5 / 6),
    bottom: 1,
    angle: 0,
  })
  for (const ratio of [16 / 9, 3 / 2, 1, 9 / 16])
    for (const angle of [-45, -12, 3, 10, 45]) {
      const { center, size, angle: turned } = toAngle(toAspectRatio(whole, ratio), angle)
      expect(size.width / size.height).toBeCloseTo(ratio)
      const radians = (Math.abs(turned) * Math.PI) / 180
      // The height of the upright box around the turned crop, which must fit between 0 and 400.
      const reach = size.width * Math.sin(radians) + size.height * Math.cos(radians)
      expect(center.y - reach / 2).toBeGreaterThan(-0.001)
      expect(center.y + reach / 2).toBeLessThan(400.001)
    }
})

test('a dragged edge stops at the edge of the photograph, and the opposite one stays', () => {
  const frame = createCropGeometry({ left: 0.25, top: 0.25, right: 0.5, bottom: 0.5, angle: 0 }, picture, 0)
  const wide = resized(frame, { x: 1, y: 0 }, { x: 9999, y: 0 }, false)
  expect(toExport(wide)).toMatchObject({
    left: expect.closeTo(0.25),
    right: expect.closeTo(1),
    bottom: expect.closeTo(0.5),
  })
  // The drag counts by its share along the diagonal of the 150 by 100 crop: 60 · 150 / (150² +
  // 100²) = 0.28, so both sides grow by 28 percent.
  const kept = resized(frame, { x: 1, y: 1 }, { x: 60, y: 0 }, true)
  expect(kept.size.width / kept.size.height).toBeCloseTo(1.5)
  expect(fitted(kept)).toEqual(kept)
})

test('with a fixed ratio, a corner follows a drag straight to the side or down', () => {
  const frame = createCropGeometry({ left: 0.25, top: 0.25, right: 0.75, bottom: 0.75, angle: 0 }, picture, 0)
  // The crop is 300 by 200. Dragging left shrinks its width to about 258, dragging up to about
  // 272, so neither direction is ignored.
  for (const way of [
    { x: -60, y: 0 },
    { x: 0, y: -60 },
  ])
    expect(resized(frame, { x: 1, y: 1 }, way, true).size.width).toBeLessThan(280)
})

test('edges dragged back to those of the photograph leave no crop', () => {
  let frame = createCropGeometry({ left: 0.2, top: 0.3, right: 0.7, bottom: 0.8, angle: 0 }, picture, 0)
  for (const [x, y] of [
    [-1, -1],
    [1, 1],
  ] as const)
    frame = resized(frame, { x, y }, { x: x * 777, y: y * 555 }, false)
  // The search for the edge may end up to 0.00001 pixels outside, which as a fraction stays below
  // the tolerance of `isNoCrop`.
  expect(isNoCrop(toExport(frame))).toBe(true)
})

test('only a crop that levelling has left of the whole photograph returns to the whole', () => {
  const whole = createCropGeometry(null, picture, 90)
  // Saving and opening first brings in rounding, which the comparison must bear.
  const stored = createCropGeometry(toExport(toAngle(whole, 5)), picture, 90)
  expect(isNoCrop(toExport(toAngle(beforeLevelling(stored), 0)))).toBe(true)
  const cropped = toAngle(toAspectRatio(whole, 1), 5)
  expect(beforeLevelling(cropped)).toBe(cropped)
})
