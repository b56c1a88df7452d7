import { expect, test } from 'vitest'
import { neighboursOf } from './neighbours.ts'

const list = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]

test.each([
  [0, [1, 2, 3, 4]],
  [5, [4, 6, 3, 7]],
  [9, [8, 7, 6, 5]],
  [12, []],
])('next to %i', (place, near) => expect(neighboursOf(list, item => item === place)).toEqual(near))
