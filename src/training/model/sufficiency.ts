import type { PresetType } from '../events.ts'
import type { CatalogListEntry } from './catalogList.ts'

export const allPresetTypes: readonly PresetType[] = ['colour', 'bw']

interface AvailableImages {
  /** Includes black and white. */
  totalAvailable: number
  totalAvailableBw: number
}
export interface Minimums {
  colour: number
  bw: number
}

/** Catalogs that are not connected count only for the style that has learned from them. */
function countAvailableImages(catalogs: readonly CatalogListEntry[]): AvailableImages {
  const there = catalogs.filter(({ isFromPreviousTrainingOnly }) => !isFromPreviousTrainingOnly)
  return {
    totalAvailable: there.reduce((sum, { availableImageCount }) => sum + availableImageCount, 0),
    totalAvailableBw: there.reduce((sum, { availableImageCountBw }) => sum + availableImageCountBw, 0),
  }
}

/** Whether there are enough images for at least one of the requested kinds. */
export function hasEnoughImages(
  { catalogs }: { catalogs: readonly CatalogListEntry[] },
  presetTypes: readonly PresetType[],
  minimums: Minimums,
): boolean {
  const { totalAvailable, totalAvailableBw } = countAvailableImages(catalogs)
  return (
    (presetTypes.includes('colour') && totalAvailable >= minimums.colour) ||
    (presetTypes.includes('bw') && totalAvailableBw >= minimums.bw)
  )
}

/** Returns the count for a single requested kind, or else the total. */
export function countForTypes(presetTypes: readonly PresetType[] = [], all: number, bw: number): number {
  if (presetTypes.length !== 1) return all
  return presetTypes[0] === 'bw' ? bw : all - bw
}

/** Chooses ready catalogs until the maximum number of images is reached. The last catalog is included as a whole. */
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
    chosen.totalAvailableImages += countForTypes(
      presetTypes,
      catalog.availableImageCount,
      catalog.availableImageCountBw,
    )
    chosen.totalExportedImages += countForTypes(presetTypes, catalog.exportedImageCount, catalog.exportedImageCountBw)
  }
  return chosen
}

/** Returns the number after the highest one in names of this kind, such as "AI Preset 4". */
export function nextPresetNumber(names: readonly string[], nameOf: (count: number) => string): number {
  const numbers = names.map(name => ({ name, count: Number(name.replace(/\D/g, '')) }))
  return Math.max(0, ...numbers.flatMap(({ name, count }) => (nameOf(count) === name ? count : []))) + 1
}
