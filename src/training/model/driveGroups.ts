import type { Drive } from '../../clients/engine/drives.ts'
import { volumeLabel } from '../../ingest/model/volumes.ts'

/** Catalogs by the name of the drive that holds them, in the order in which the drives appear. */
export const groupCatalogsByDrive = <Catalog extends { catalogPath: string }>(
  catalogs: readonly Catalog[],
  drives: readonly Drive[],
): Map<string, Catalog[]> =>
  Map.groupBy(catalogs, ({ catalogPath }) => volumeLabel({ path: catalogPath, drive: driveOf(catalogPath, drives) }))

/** That with the longest way in common: drives are mounted within each other. */
const driveOf = (path: string, drives: readonly Drive[]) =>
  drives
    .filter(({ mountPoint }) => path.startsWith(mountPoint))
    .toSorted((a, b) => b.mountPoint.length - a.mountPoint.length)[0]
