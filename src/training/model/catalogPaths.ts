import { lastPathSegment } from '../../core/fileNames.ts'

/** Catalogs are read again before they are submitted, if their last reading is older than this. */
export const CATALOG_REINDEX_OLDER_THAN_MS = 120_000
export const CATALOG_BACKGROUND_REINDEX_INTERVAL_MS = 3_600_000
/** Photographers who use both programs may switch between them every minute. */
export const CATALOG_CHANGES_INTERVAL_MS = 600_000

type ExcludedCatalogKind = 'resource_fork' | 'quorrin_test' | 'sample_catalog' | 'imagenai'

/** Returns why styles must not learn from a catalog that is not the photographer's own work. */
export function classifyCatalogPath(path: string): ExcludedCatalogKind | undefined {
  const name = lastPathSegment(path)
  if (name.startsWith('._')) return 'resource_fork'
  if (/[\\/]Orvelle-Quorrin[\\/]/.test(path)) return 'quorrin_test'
  if (name.startsWith('sample-v')) return 'sample_catalog'
  if (path.includes('Library/Application Support/imagenai')) return 'imagenai'
  return undefined
}
