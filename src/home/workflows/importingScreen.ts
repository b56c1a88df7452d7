import { appHistory } from '../../core/appHistory.ts'
import { routes } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import { setActiveImportAssetsProcessed, setActiveImportProjectId } from '../../projects/processingState.ts'

/** A screen that only flashes up is worse than a short wait. */
const STANDS_MS = 1500
/** Nobody can choose a folder this early: the program was started with it, and the photographer has already waited. */
const STARTING_MS = 5000
let isFirst = true

export type ImportType = 'fake' | 'reImport' | 'rescan' | 'ingest'

/**
 * Shows that a folder is being read, if the photographer is still in its tab. Meanwhile, no key reaches the previous
 * shoot.
 */
export function importingScreen(importType: ImportType, isHere: () => boolean) {
  const since = isFirst && performance.now() < STARTING_MS ? 0 : performance.now()
  isFirst = false
  if (isHere()) appHistory.replace(routes.importing, { importType })

  const follow = (projectId: string) => void appStore.dispatch(setActiveImportProjectId({ projectId }))

  /**
   * Resolves when the screen has been visible long enough. Until then, it shows all images as done if their number is
   * known.
   */
  async function hasStood(assetCount = 0): Promise<void> {
    const left = since + STANDS_MS - performance.now()
    if (left <= 0) return
    const counts = { assetsProcessed: assetCount, totalAssetCount: assetCount }
    if (assetCount) appStore.dispatch(setActiveImportAssetsProcessed(counts))
    await new Promise(done => setTimeout(done, left))
  }
  return { follow, hasStood }
}
