/*
 * Sends one event when a set of catalogs comes into view and its data is known, then stays quiet
 * until the set or the context changes. The effect decides when to report; the effect event it
 * calls reads the values of the latest render.
 */
import { useEffect, useEffectEvent } from 'react'
import { useCurrentStyleIds } from '../../../../styles/routeStyle.ts'
import { trackTrainingView } from '../../events.ts'
import type { BuilderActivity } from '../tabMemory.ts'
import type { BuilderCatalog } from '../useBuilderCatalogList.ts'
import { catalogFields, driveNameOf } from './itemEvents.ts'

/**
 * Selects the event and its extra fields. For a drive, the first catalog stands for all of them,
 * so they must lie on the same one.
 */
export type CatalogContext = 'all_catalogs' | 'individual_catalog' | 'individual_drive'

interface Opened {
  catalogs: readonly BuilderCatalog[]
  activity: BuilderActivity
  catalogContext: CatalogContext
  /** Whether all the event's data is known. */
  hasData: boolean
}

/** Reports to the statistics which catalogs the photographer looks at. */
export function useOpenedCatalogsEvent({ catalogs, activity: mode, catalogContext, hasData }: Opened): void {
  const [style_id, style_creation_id] = useCurrentStyleIds()
  // As an effect event, this sees current counts and ids without being a dependency, so a count
  // that grows during a scan does not send the event again.
  const tell = useEffectEvent(() => {
    const [first] = catalogs
    // Adds a number up over the catalogs: two with 3 and 5 folders give 8, none gives 0.
    const sum = (count: (catalog: BuilderCatalog) => number) =>
      catalogs.reduce((total, catalog) => total + count(catalog), 0)
    const data = {
      style_id,
      style_creation_id,
      mode,
      catalog_folder_count: sum(({ folders }) => folders.length),
      catalog_collection_count: sum(({ collections }) => collections.length),
      available_image_count: sum(catalog => catalog.availableImageCount),
      total_image_count: sum(catalog => catalog.unfilteredImageCount),
    }
    // All catalogs are reported even when the list is empty. The other two need a first catalog
    // for their fields; if it arrives later, `shown` changes and the effect runs again.
    if (catalogContext === 'all_catalogs') trackTrainingView('style_open_all_catalogs', data)
    else if (!first) return
    else if (catalogContext === 'individual_catalog')
      trackTrainingView('style_open_catalog', { ...data, ...catalogFields(first.catalogPath) })
    else
      trackTrainingView('style_open_drive', {
        ...data,
        external_volume: catalogFields(first.catalogPath).external_volume,
        drive_name: driveNameOf(first.catalogPath),
      })
  })
  // A string compares by content, so a new array with the same paths in the same order does not
  // trigger the effect.
  const shown = catalogContext === 'all_catalogs' ? '' : catalogs.map(({ catalogPath }) => catalogPath).join('\n')
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once for each view of the catalogs
  useEffect(() => {
    if (hasData) tell()
  }, [hasData, catalogContext, shown])
}
