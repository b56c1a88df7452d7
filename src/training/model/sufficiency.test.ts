/*
 * Checks that catalogs known only from a previous training add no images, and how new presets are
 * numbered.
 */
import { expect, test } from 'vitest'
import type { CatalogListEntry } from './catalogList.ts'
import { chooseCatalogsToCluster, hasEnoughImages, nextPresetNumber } from './sufficiency.ts'

const catalog = (catalogPath: string, isFromPreviousTrainingOnly: boolean, images: number) => {
  const counts = { availableImageCount: images, availableImageCountBw: 0, exportedImageCount: 0 }
  return { catalogPath, isReady: true, isFromPreviousTrainingOnly, ...counts } as CatalogListEntry
}

test('a run ignores catalogs that are not connected, even when a preset being modified knows them', () => {
  const catalogs = [catalog('here', false, 90), catalog('away', true, 7500)]
  // Only the 90 images of the first catalog count, too few for 1500. With the other 7500, colour
  // would pass.
  expect(hasEnoughImages({ catalogs }, ['colour', 'bw'], { colour: 1500, bw: 750 })).toBe(false)
  expect(chooseCatalogsToCluster(catalogs, ['colour'], 20_000).catalogPathsToCluster).toEqual(['here'])
})

test('new presets continue the numbering of the last one with that name', () => {
  const names = ['KI-Preset 9', 'KI-Preset 12', 'KI-Preset 13b', 'AI Preset 20', 'Hochzeit']
  // The digits of "KI-Preset 13b" give 13, but the name rebuilt from them differs, so 12 is the
  // highest that counts.
  expect(nextPresetNumber(names, count => `KI-Preset ${count}`)).toBe(13)
})
