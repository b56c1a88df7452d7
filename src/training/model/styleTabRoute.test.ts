/*
 * Checks which page a style's tab reopens. A modification page is kept together with its query,
 * unless the style is learning anew; in the other cases the status alone decides.
 */
import { expect, test } from 'vitest'
import { styleTabRoute } from './styleTabRoute.ts'

const modifying = '/profiles/modify/s/catalog-selection?activity=add'
test.each([
  ['incomplete', null, '/profiles/new/s/catalog-selection'],
  ['uploading', null, '/profiles/new/s/training'],
  ['complete', modifying, modifying],
  ['resubmitted', modifying, '/profiles/new/s/training'],
  ['failed', '/profiles/new/s/catalog-selection', '/profiles/new/s/training'],
] as const)('a tab of a style that is %s, left at %s', (status, left, expected) =>
  expect(styleTabRoute({ id: 's', status }, left)).toBe(expected),
)
