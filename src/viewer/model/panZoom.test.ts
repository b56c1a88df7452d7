import { expect, test } from 'vitest'
import { contentOffset, panBy, zoomAt } from './panZoom.ts'

const container = { width: 400, height: 300 }
const large = { width: 1200, height: 900 }
const low = { width: 1200, height: 200 }
const bounds = { min: 0.25, max: 4 }

test.each([
  ['follows the pointer', large, { x: 0.5, y: 0.5 }, { x: 80, y: -60 }, { x: 0.6, y: 0.4 }],
  ['stops at the edge', large, { x: 0.9, y: 0 }, { x: 200, y: -10 }, { x: 1, y: 0 }],
  ['keeps the middle of an axis without overflow', low, { x: 0, y: 0 }, { x: 80, y: 50 }, { x: 0.1, y: 0.5 }],
])('panning %s', (_, content, position, delta, moved) => {
  const panned = panBy(position, delta, container, content)
  expect(panned.x).toBeCloseTo(moved.x)
  expect(panned.y).toBeCloseTo(moved.y)
})

test('zooming keeps the point under the pointer', () => {
  const before = { position: { x: 0.4, y: 0.7 }, zoom: 1 }
  const pointer = { x: 120, y: 200 }
  const after = zoomAt(before, pointer, -50, container, large, bounds)
  expect(after.zoom).toBe(1.5)
  const pointOf = (position: typeof pointer, scale: number) => {
    const offset = contentOffset(position, container, { width: large.width * scale, height: large.height * scale })
    return { x: (pointer.x - offset.x) / scale, y: (pointer.y - offset.y) / scale }
  }
  expect(pointOf(after.position, 1.5).x).toBeCloseTo(pointOf(before.position, 1).x)
  expect(pointOf(after.position, 1.5).y).toBeCloseTo(pointOf(before.position, 1).y)
})

test.each([
  [-10_000, 4],
  [10_000, 0.25],
])('turning the wheel by %i zooms no further than %d', (deltaY, zoom) => {
  const zoomed = zoomAt({ position: { x: 0.5, y: 0.5 }, zoom: 1 }, { x: 0, y: 0 }, deltaY, container, large, bounds)
  expect(zoomed.zoom).toBe(zoom)
})

test('content that fits is centred', () => {
  expect(contentOffset({ x: 0, y: 0 }, container, low)).toEqual({ x: -0, y: 50 })
})
