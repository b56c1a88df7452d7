import { expect, test } from 'vitest'
import { findMoved } from './moved.ts'

const at = (path: string, stamp: string) => ({ path, stamp })
test.each([
  [
    'sorted into a folder, a burst too',
    [at('1', 'x'), at('2', 'x')],
    [at('best/2', 'x'), at('best/1', 'x')],
    { 'best/1': '1', 'best/2': '2' },
  ],
  ['renamed', [at('1', 'x'), at('2', 'y')], [at('Smith', 'y'), at('new', 'z')], { Smith: '2' }],
  ['two that could be it', [at('1', 'x')], [at('A', 'x'), at('B', 'x')], {}],
  ['a frame of the same burst is still in place', [at('1', 'here')], [at('A', 'here')], {}],
])('%s', (_, missing, appeared, expected) => {
  const moved = findMoved(missing, appeared, new Set(['here']))
  expect(Object.fromEntries([...moved].map(([path, image]) => [path, image.path]))).toEqual(expected)
})
