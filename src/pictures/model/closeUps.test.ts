import { expect, test } from 'vitest'
import { cellsFor, cutAround, cutFace } from './closeUps.ts'

test.each([
  ['three in a wide panel', 3, { width: 300, height: 200 }, ['0,0,150,100', '150,0,150,100', '0,100,150,100']],
  ['two in a square', 2, { width: 200, height: 200 }, ['0,0,200,100', '0,100,200,100']],
  ['one in a strip', 1, { width: 900, height: 100 }, ['0,0,900,100']],
  ['no gap between odd sizes', 2, { width: 101, height: 50 }, ['0,0,51,50', '51,0,50,50']],
])('cells fill the panel: %s', (_, count, panel, expected) => {
  expect(cellsFor(count, panel).map(({ x, y, width, height }) => `${x},${y},${width},${height}`)).toEqual(expected)
})

test.each([
  ['in the middle', { xmin: 0.45, xmax: 0.55, ymin: 0.4, ymax: 0.6 }, { width: 300, height: 300 }],
  ['at the right edge', { xmin: 0.94, xmax: 1, ymin: 0.4, ymax: 0.5 }, { width: 700, height: 400 }],
  [
    'at the bottom, in a panel higher than the picture',
    { xmin: 0.1, xmax: 0.2, ymin: 0.9, ymax: 1 },
    { width: 500, height: 1500 },
  ],
])('a close-up holds its whole face, in the shape of its cell: %s', (_, face, cell) => {
  const picture = { width: 1620, height: 1080 }
  const { x, y, width, height } = cutFace(face, picture, cell)
  expect(width / height).toBeCloseTo(cell.width / cell.height)
  expect(x).toBeGreaterThanOrEqual(0)
  expect(y).toBeGreaterThanOrEqual(0)
  expect(x).toBeLessThanOrEqual(face.xmin * picture.width + 1e-6)
  expect(y).toBeLessThanOrEqual(face.ymin * picture.height + 1e-6)
  expect(x + width).toBeGreaterThanOrEqual(face.xmax * picture.width - 1e-6)
  expect(y + height).toBeGreaterThanOrEqual(face.ymax * picture.height - 1e-6)
})

test('without a face, more is seen around a point that matters', () => {
  const [picture, panel] = [
    { width: 1600, height: 1000 },
    { width: 400, height: 300 },
  ]
  expect(cutAround(null, picture, panel)).toEqual({ x: 600, y: 350, width: 400, height: 300 })
  expect(cutAround({ x: 1, y: 0.5 }, picture, panel)).toEqual({ x: 800, y: 200, width: 800, height: 600 })
})
