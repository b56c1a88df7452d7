/*
 * Checks that resource forks and sample catalogs are told from a photographer's own by file name,
 * with slashes or backslashes in the path.
 */
import { expect, test } from 'vitest'
import { classifyCatalogPath } from './catalogPaths.ts'

test.each([
  ['/Volumes/Work/._Weddings.lrcat', 'resource_fork'],
  ['D:\\._Weddings.lrcat', 'resource_fork'],
  ['C:\\Program Files\\Lightroom\\sample-v12.lrcat', 'sample_catalog'],
  ['D:\\Weddings\\Weddings.lrcat', undefined],
])('whether presets may learn from the catalog %s', (path, reason) => {
  expect(classifyCatalogPath(path)).toBe(reason)
})
