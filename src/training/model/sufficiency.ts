import type { PresetType } from '../events.ts'
import type { CatalogListEntry } from './catalogList.ts'

export const allPresetTypes: readonly PresetType[] = ['colour', 'bw']

interface AvailableImages {
  /** Black and white among them. */
  totalAvailable: number
  totalAvailableBw: number
}
export interface Minimums {
  colour: number
  bw: number
}

/** Catalogs that are away count for the style alone that has learned from them. */
function imagesAtHand(catalogs: readonly CatalogListEntry[]): AvailableImages {
  const there = catalogs.filter(({ isFromPreviousTrainingOnly }) => !isFromPreviousTrainingOnly)
  return {
    totalAvailable: there.reduce((sum, { availableImageCount }) => sum + availableImageCount, 0),
    totalAvailableBw: there.reduce((sum, { availableImageCountBw }) => sum + availableImageCountBw, 0),
  }
}

/** One of the wanted kinds can be learned. */
export function hasEnoughImages(
  { catalogs }: { catalogs: readonly CatalogListEntry[] },
  presetTypes: readonly PresetType[],
  minimums: Minimums,
): boolean {
  const { totalAvailable, totalAvailableBw } = imagesAtHand(catalogs)
  return (
    (presetTypes.includes('colour') && totalAvailable >= minimums.colour) ||
    (presetTypes.includes('bw') && totalAvailableBw >= minimums.bw)
  )
}

/** Of these two counts the one that matters when a single kind is wanted. */
export function countOf(presetTypes: readonly PresetType[] = [], all: number, bw: number): number {
  if (presetTypes.length !== 1) return all
  return presetTypes[0] === 'bw' ? bw : all - bw
}

/** As many ready catalogs as are needed for so many images; the last one goes in whole. */
export function chooseCatalogsToCluster(
  catalogs: readonly CatalogListEntry[],
  presetTypes: readonly PresetType[],
  maximum: number,
) {
  const chosen = { catalogPathsToCluster: [] as string[], totalAvailableImages: 0, totalExportedImages: 0 }
  for (const catalog of catalogs) {
    if (chosen.totalAvailableImages >= maximum) break
    if (!catalog.isReady || catalog.isFromPreviousTrainingOnly) continue
    chosen.catalogPathsToCluster.push(catalog.catalogPath)
    chosen.totalAvailableImages += countOf(presetTypes, catalog.availableImageCount, catalog.availableImageCountBw)
    chosen.totalExportedImages += countOf(presetTypes, catalog.exportedImageCount, catalog.exportedImageCountBw)
  }
  return chosen
}

/** The first number after all that names of this kind have, such as "AI Preset 4". */
export function nextPresetNumber(names: readonly string[], nameOf: (count: number) => string): number {
  const numbers = names.map(name => ({ name, count: Number(name.replace(/\D/g, '')) }))
  return Math.max(0, ...numbers.flatMap(({ name, count }) => (nameOf(count) === name ? count : []))) + 1
}
