import { useEffect, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { request } from '../../../clients/engine/request.ts'
import { shippingFilePath } from '../../../core/fileNames.ts'
import type { RecordList } from '../../../core/records.ts'
import type { AppDispatch } from '../../../core/store.ts'
import type { Asset } from '../../../images/model/image.ts'
import { shipQueries } from '../../queries.ts'

const ASK_EVERY_MS = 2000

const { getLightroomClassicRecentCatalogs } = shipQueries.endpoints
const selectRecentCatalogs = getLightroomClassicRecentCatalogs.select()
const none: readonly string[] = []
const noCatalogs = { currentCatalog: undefined, recentCatalogs: none }

/** Returns the open catalog and the recent ones. Keeps asking, because the photographer may open another one. */
export function useLightroomCatalogs(isWanted: boolean): {
  currentCatalog: string | undefined
  recentCatalogs: readonly string[]
} {
  const dispatch = useDispatch<AppDispatch>()
  const recentCatalogs = useSelector(selectRecentCatalogs).data ?? none
  const [currentCatalog, setCurrentCatalog] = useState<string>()
  useEffect(() => {
    if (!isWanted) return
    const asked = dispatch(
      getLightroomClassicRecentCatalogs.initiate(undefined, { subscriptionOptions: { pollingInterval: ASK_EVERY_MS } }),
    )
    return () => asked.unsubscribe()
  }, [isWanted, dispatch])
  useEffect(() => {
    if (!isWanted) return
    let isOver = false
    async function ask() {
      const path = await tessaryApi.shipHelper.getOpenLightroomCatalog()
      if (!isOver) setCurrentCatalog(path || undefined)
    }
    void ask()
    const timer = setInterval(ask, ASK_EVERY_MS)
    return () => {
      isOver = true
      clearInterval(timer)
    }
  }, [isWanted])
  return isWanted ? { currentCatalog, recentCatalogs } : noCatalogs
}

/** Whether an empty catalog exists for the installed version. */
export function useCanCreateCatalog(version: string | undefined): boolean {
  const [canCreate, setCanCreate] = useState(false)
  useEffect(() => {
    if (version) void tessaryApi.shipHelper.hasSampleCatalog(version).then(setCanCreate)
  }, [version])
  return canCreate
}

/** Thousands of paths take a while to check, so several quick clicks make only one request. */
const ASK_AFTER_MS = 200

/** Counts the photographs that the catalog already contains. Returns 0 until the answer arrives. */
export function useImportedCount(images: RecordList<Asset>, catalog: string | undefined): number {
  const [found, setFound] = useState<{ order: unknown; catalog: string; count: number }>()
  const { order } = images
  // biome-ignore lint/correctness/useExhaustiveDependencies: ratings do not change any paths
  useEffect(() => {
    if (!catalog || !images.length) return
    let isOver = false
    const timer = setTimeout(async () => {
      const files = [...images].flatMap(image => shippingFilePath(image) ?? [])
      const { data } = await request('countImportedFiles', { body: { lrcat_path: catalog, files } })
      if (!isOver) setFound({ order, catalog, count: data?.imported_files_count ?? 0 })
    }, ASK_AFTER_MS)
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [order, catalog])
  return found?.order === order && found.catalog === catalog ? found.count : 0
}
