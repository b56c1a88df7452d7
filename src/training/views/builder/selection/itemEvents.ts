/*
 * Turns catalog paths and items into the fields the statistics expect, and reports each toggled
 * item. The path helpers are exported so that other events describe a catalog in the same way.
 */
import { mountedDrivesStore } from '../../../catalogs/mountedDrives.ts'
import { groupCatalogsByDrive } from '../../../model/driveGroups.ts'
import type { BuilderCatalogItem } from '../../../model/selections.ts'
import { trackTrainingView } from '../../events.ts'
import type { BuilderActivity } from '../tabMemory.ts'

/**
 * The volume is judged from the path's beginning alone, without asking the system: `D:\Photos`
 * gives true, `C:\Photos` gives false.
 */
export const catalogFields = (catalogPath: string) => ({
  catalog_name: tessaryApi.fileHelper.path.parse(catalogPath).base,
  external_volume: /^(\/Volumes|[D-Z]:)/.test(catalogPath),
})
/**
 * Groups a list of just this one catalog, using the drives mounted at the moment of the call, and
 * takes the key of the first group as the name.
 */
export const driveNameOf = (catalogPath: string): string =>
  [...groupCatalogsByDrive([{ catalogPath }], mountedDrivesStore.getSnapshot()).keys()][0]!

interface Context {
  style_id?: string
  style_creation_id?: string
  mode: BuilderActivity
}

/** Reports that a folder or a collection was selected or deselected. */
export function trackItemToggled(item: BuilderCatalogItem, isNowSelected: boolean, context: Context): void {
  const data = { ...context, ...catalogFields(item.catalogPath) }
  const act = isNowSelected ? 'select' : 'deselect'
  // The missing `name` is what marks an item as a folder below. The folder event also carries its
  // path, the collection event does not carry the collection's name.
  const { availableCount, unfilteredCount } = item
  if (item.name === undefined)
    trackTrainingView(`style_${act}_folder`, {
      ...data,
      catalog_folder_path: item.absolutePath,
      folder_available_image_count: availableCount,
      folder_total_image_count: unfilteredCount,
    })
  else
    trackTrainingView(`style_${act}_collection`, {
      ...data,
      collection_available_image_count: availableCount,
      collection_total_image_count: unfilteredCount,
    })
}
