/*
 * Checks that seen scenes a and b merge into 0 to 0.5, while unseen c separates d.
 */
import { expect, test } from 'vitest'
import { sceneStretches } from './people.ts'

test('neighbouring scenes with the same person form one section', () => {
  const stretches = sceneStretches(['a', 'b', 'c', 'd'], new Set(['a', 'b', 'd']))
  expect(stretches).toEqual([
    { start: 0, end: 0.5 },
    { start: 0.75, end: 1 },
  ])
})
