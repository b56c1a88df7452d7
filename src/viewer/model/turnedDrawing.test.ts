import { expect, test } from 'vitest'
import { clickPointToImagePoint } from './turnedDrawing.ts'

const source = { x: 0.5, y: 0, width: 0.4, height: 0.2 }
const click = (clientX: number, clientY: number, size = { width: 100, height: 100 }) => ({
  clientX,
  clientY,
  currentTarget: { getBoundingClientRect: () => ({ left: 10, top: 20, ...size }) as DOMRect },
})

test.each([
  ['as it lies', 0, click(35, 95), { x: 0.6, y: 0.15 }],
  ['its middle stays its middle', 90, click(60, 70), { x: 0.9, y: 0.7 }],
  ['its left edge was the lower one', 90, click(10, 70), { x: 0.8, y: 0.7 }],
  ['upside down', 180, click(10, 20), { x: 0.1, y: 0.8 }],
  ['its left edge was the upper one', 270, click(10, 70), { x: 0, y: 0.3 }],
  ['not drawn yet', 0, click(0, 0, { width: 0, height: 0 }), { x: 0.7, y: 0.1 }],
])('a click on a part of a photograph: %s', (_, rotation, event, expected) => {
  const { x, y } = clickPointToImagePoint(event, source, rotation)
  expect(x).toBeCloseTo(expected.x)
  expect(y).toBeCloseTo(expected.y)
})
