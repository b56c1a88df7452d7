/*
 * Passes scroll measurements through readScrollEdges into fadeMask and checks which ends of the
 * gradient are transparent.
 */
import { expect, test } from 'vitest'
import { fadeMask, readScrollEdges } from './fadeMask.ts'

/**
 * The farthest scrollTop is 900 - 300 = 600. With 599.4, the sum 899.4 still passes the bottom
 * limit of 899.
 */
const clientHeight = 300
const scrollHeight = 900
test.each([
  ['fits its box', { scrollTop: 0, clientHeight, scrollHeight: clientHeight }, undefined],
  ['in the middle', { scrollTop: 200, clientHeight, scrollHeight }, /\(transparent 0.*transparent 100%\)/],
  ['at the top', { scrollTop: 0, clientHeight, scrollHeight }, /\(black 0.*transparent 100%\)/],
  ['within a pixel of the bottom', { scrollTop: 599.4, clientHeight, scrollHeight }, /\(transparent 0.*black 100%\)/],
])('a list that is %s', (_, scroller, mask) => {
  const found = fadeMask(readScrollEdges(scroller))
  if (mask) expect(found).toMatch(mask)
  else expect(found).toBeUndefined()
})
