/*
 * Checks the box corner for each anchor with one pill, whose vertical position is the same in all
 * three cases: 300 - 220 / 2 = 190.
 */
import { expect, test } from 'vitest'
import { pillBoxCorner } from './previewPills.ts'

const pill = { id: 'common.yes', x: 700, y: 300, minWidth: 200, className: '' } as const

test.each([
  ['left', 600],
  ['right', -200],
  ['center', 200],
] as const)('a pill anchored %s keeps its place, with its box starting at %i', (anchor, x) => {
  expect(pillBoxCorner({ ...pill, anchor })).toEqual({ x, y: 190 })
})
