import type { Drive } from '../../clients/engine/drives.ts'
import { volumeLabel } from '../../ingest/model/volumes.ts'

/** Groups catalogs by the name of their drive, in the order in which the drives appear. */
export const groupCatalogsByDrive = <Catalog extends { catalogPath: string }>(
  catalogs: readonly Catalog[],
  drives: readonly Drive[],
): Map<string, Catalog[]> =>
  Map.groupBy(catalogs, ({ catalogPath }) => volumeLabel({ path: catalogPath, drive: driveOf(catalogPath, drives) }))

/** Returns the drive with the longest matching path, because drives can be mounted inside each other. */
const driveOf = (path: string, drives: readonly Drive[]) =>
  drives
    .filter(({ mountPoint }) => path.startsWith(mountPoint))
    .toSorted((a, b) => b.mountPoint.length - a.mountPoint.length)[0]
