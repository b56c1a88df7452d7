import { expect, test } from 'vitest'
import { visiblePart } from './view.ts'

test('the navigator outlines the visible part, without margins', () => {
  expect(visiblePart({ x: -1500, y: 100, width: 6000, height: 700 }, { width: 1200, height: 900 })).toEqual({
    x: 0.25,
    y: 0,
    width: 0.2,
    height: 1,
  })
})
