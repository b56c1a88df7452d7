import { appHistory } from '../../core/appHistory.ts'
import { routes } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import { setActiveImportAssetsProcessed, setActiveImportProjectId } from '../../projects/processingState.ts'

/** A screen that only flashes up is worse than a short wait. */
const STANDS_MS = 1500
/** Nobody chooses a folder so soon: the program was opened with it, and its start was wait enough. */
const STARTING_MS = 5000
let isFirst = true

export type ImportType = 'fake' | 'reImport' | 'rescan' | 'ingest'

/** Shows that a folder is being read, to whoever is still there: no key reaches the shoot that was before him. */
export function importingScreen(importType: ImportType, isHere: () => boolean) {
  const since = isFirst && performance.now() < STARTING_MS ? 0 : performance.now()
  isFirst = false
  if (isHere()) appHistory.replace(routes.importing, { importType })

  const follow = (projectId: string) => void appStore.dispatch(setActiveImportProjectId({ projectId }))

  /** Resolves when it has stood long enough. Meanwhile all images count as done, if they are known. */
  async function hasStood(assetCount = 0): Promise<void> {
    const left = since + STANDS_MS - performance.now()
    if (left <= 0) return
    const counts = { assetsProcessed: assetCount, totalAssetCount: assetCount }
    if (assetCount) appStore.dispatch(setActiveImportAssetsProcessed(counts))
    await new Promise(done => setTimeout(done, left))
  }
  return { follow, hasStood }
}
