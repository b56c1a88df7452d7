/*
 * Joins the state of each indexed catalog with image counts that the engine gives for each filter
 * preset, and offers the result to React as one shared snapshot. The first ready catalog is
 * counted at once, later changes after a quiet spell, and an answer is dropped if a newer count
 * has begun meanwhile. While a style is modified, the catalogs of its earlier training are merged
 * in. Files chosen by hand go to the indexing manager, whose notifications bring them back into
 * this list.
 */
import { useEffect, useRef, useSyncExternalStore } from 'react'
import { quorrinApi } from '../../clients/engine/queries.ts'
import { request } from '../../clients/engine/request.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { observe } from '../../core/observe.ts'
import { type AppStore, appStore } from '../../core/store.ts'
import { useCurrentStyleIds } from '../../styles/routeStyle.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { trackTraining } from '../events.ts'
import { type CatalogFilterPreset, catalogFilterPresets } from '../model/catalogFilters.ts'
import { type CatalogCounts, type CatalogList, type CatalogSelection, listCatalogs } from '../model/catalogList.ts'
import { buildTrainProfileRequest, trainingQueries } from '../queries.ts'
import { type CatalogIndexingManager, catalogIndexingManager } from './indexing.ts'

/** Images are counted after nothing has changed for this long. */
export const STYLE_REFRESH_MS = 5000
/**
 * The pause before a style's earlier catalogs are requested again, after an attempt that brought
 * no data.
 */
const ASK_AGAIN_MS = 5000
const presets = Object.keys(catalogFilterPresets) as CatalogFilterPreset[]

/** Holds the catalogs and how many images of each a style could learn from. All views share this list. */
class CatalogListStore extends ExternalStore<CatalogList> {
  private index: Pick<CatalogIndexingManager, 'getSnapshot' | 'subscribe'>
  /**
   * For each preset, the image count by catalog path. A preset is absent until a request for it
   * has succeeded, and the snapshot counts as loading as long as one is absent.
   */
  private counts: CatalogCounts = {}
  /** Name the catalog readings that were counted, and those that are being counted. */
  private countedKey = ''
  /**
   * Both keys hold sorted lines such as "1700000000000 /a.lrcat", one for each ready catalog. This
   * one is set before the requests go out, so a late answer can tell that it was overtaken.
   */
  private wantedKey = ''
  private lastIndex: unknown
  private refreshing: ReturnType<typeof setTimeout> | undefined
  /**
   * Has no catalogs while their request is still open. The object's identity also tells modify
   * whether a later call has taken over.
   */
  private modified: { styleId: string; catalogs?: readonly CatalogSelection[] } | undefined

  constructor(index: Pick<CatalogIndexingManager, 'getSnapshot' | 'subscribe'> = catalogIndexingManager) {
    super()
    this.index = index
    index.subscribe(this.indexChanged)
  }

  /**
   * useSyncExternalStore compares snapshots by identity, and listCatalogs is called anew each
   * time, so its result has to pass through stabiliseSnapshot.
   */
  getSnapshot = (): CatalogList => {
    const index = this.index.getSnapshot()
    return this.stabiliseSnapshot(
      listCatalogs({
        index,
        counts: this.counts,
        previousTraining: this.modified?.catalogs ?? [],
        isLoading:
          (this.wantedKey !== '' && presets.some(preset => !this.counts[preset])) ||
          (!!this.modified && !this.modified.catalogs),
        areCountsComplete: keyOf(index) === this.countedKey,
      }),
    )
  }

  /** Adds what a style has learned from before, for the time it is being modified. Reads it again each time. */
  modify = async (styleId: string | undefined): Promise<void> => {
    // A fresh object for each call, so that two calls for the same style can still be told apart.
    const asked = styleId === undefined ? undefined : { styleId }
    this.modified = asked
    this.notifySubscribers()
    while (asked && this.modified === asked) {
      const { getTrainingDataCatalogs } = trainingQueries.endpoints
      const asking = appStore.dispatch(
        getTrainingDataCatalogs.initiate({ profileId: asked.styleId }, { forceRefetch: true, subscribe: false }),
      )
      const { data: catalogs } = await asking
      // The photographer may have left or opened another style during the request, and this answer
      // would then belong to the wrong one.
      if (this.modified !== asked) return
      if (catalogs) {
        // Replacing the object also makes the loop's condition false, which ends the loop after a
        // success.
        this.modified = { ...asked, catalogs }
        this.notifySubscribers()
      } else await new Promise(resolve => setTimeout(resolve, ASK_AGAIN_MS))
    }
  }

  private indexChanged = (): void => {
    const index = this.index.getSnapshot()
    // Without this check, a notification that brings no new snapshot would restart the wait in
    // countSoon and put off the count.
    if (index === this.lastIndex) return
    this.lastIndex = index
    // count sets wantedKey before its first await, so the next change already takes the delayed
    // way.
    if (!this.wantedKey && keyOf(index)) void this.count()
    else this.countSoon()
    this.notifySubscribers()
  }

  private countSoon(): void {
    clearTimeout(this.refreshing)
    this.refreshing = setTimeout(() => {
      // Compared when the timer fires, not when it is set: if the ready catalogs are again those
      // already counted, no request is sent.
      if (keyOf(this.index.getSnapshot()) !== this.countedKey) void this.count()
    }, STYLE_REFRESH_MS)
  }

  private async count(): Promise<void> {
    const index = this.index.getSnapshot()
    const ready = index.filter(({ isReady }) => isReady)
    const beingRead = index.filter(({ isLoading }) => isLoading)
    const key = (this.wantedKey = keyOf(ready))
    appStore.dispatch(quorrinApi.util.invalidateTags(['BuilderDryRun'])) // the builder counts the same catalogs
    const catalogs = ready.map(({ catalogPath }) => ({ catalogPath }))
    const answers = await Promise.all(
      presets.map(async preset => {
        // With nothing ready, an empty map stands for a finished count and the engine isn't asked.
        if (!catalogs.length) return [preset, new Map<string, number>()] as const
        const body = buildTrainProfileRequest({ profileId: '', catalogs, filters: catalogFilterPresets[preset] })
        const { data } = await request('countTrainingImages', { body })
        // A failed request yields undefined and not an empty map, so that it can be told from a
        // count without catalogs.
        return [preset, data && new Map(data.lrcats.map(catalog => [catalog.lrcat_path, catalog.image_count]))] as const
      }),
    )
    if (key !== this.wantedKey) return
    const given = answers.flatMap(([preset, counts]) => {
      if (!counts) return []
      // Catalogs that are being read again keep their old counts, because they hold no fewer images than before.
      for (const { catalogPath } of beingRead) {
        // If B had 300 images and is being read again while A is ready, the answer covers A alone
        // and B is put back with 300. A catalog in its first reading has no earlier count and
        // stays out.
        const before = this.counts[preset]?.get(catalogPath)
        if (before !== undefined) counts.set(catalogPath, before)
      }
      return [[preset, counts] as const]
    })
    // Presets whose request failed keep their former map, because they are missing from the new
    // entries.
    this.counts = { ...this.counts, ...Object.fromEntries(given) }
    // A single failed preset leaves countedKey as it was. The snapshot then doesn't report
    // complete counts, and the timer asks for all presets again.
    if (given.length === answers.length) this.countedKey = key
    else this.countSoon()
    this.notifySubscribers()
  }
}
export const catalogListStore = new CatalogListStore()

/** Shows a style's previous training while the style is modified. */
export function modifiedStyleWorkflow(store: AppStore): void {
  const select = ({ surroundings }: ReturnType<AppStore['getState']>) => modifiedStyleOf(surroundings.route)
  observe(store, select, catalogListStore.modify)
}
/**
 * "/profiles/modify/42/catalog-selection" gives "42". Other routes give undefined, which makes
 * modify drop the earlier catalogs.
 */
const modifiedStyleOf = (route: string): string | undefined =>
  /^\/profiles\/modify\/([^/]+)\/catalog-selection$/.exec(route)?.[1]

/**
 * noIndexedCatalogs looks at the indexing manager itself, so catalogs known only from earlier
 * training don't count, but those still loading or failed do.
 */
export function useCatalogList() {
  const catalogList = useSyncExternalStore(catalogListStore.subscribe, catalogListStore.getSnapshot)
  return {
    catalogList,
    noIndexedCatalogs: !catalogIndexingManager.getSnapshot().length,
    manuallyAddCatalogs: useManuallyAddCatalogs(),
  }
}

/**
 * Shared by all users of the hook, so a second click anywhere gets an empty choice instead of a
 * second dialog.
 */
let isDialogOpen = false

/** Lets the photographer choose catalog files, which are always read again. */
function useManuallyAddCatalogs(): () => Promise<void> {
  const { t } = useTranslation()
  const [style_id, style_creation_id] = useCurrentStyleIds()
  const isShown = useRef(true)
  useEffect(() => {
    // Set here as well as in useRef, because React's strict mode runs the cleanup and then the
    // effect again on the same ref.
    isShown.current = true
    return () => void (isShown.current = false)
  }, [])

  const choose = async () => {
    if (isDialogOpen) return []
    isDialogOpen = true
    const dialog = tessaryApi.dialog.showOpenDialog({
      buttonLabel: t('profiles.newProfile.catalogsDialog.buttonLabel'),
      title: t('profiles.newProfile.catalogsDialog.message'),
      properties: ['openFile', 'multiSelections'],
      filters: [{ name: t('profiles.newProfile.catalogsDialog.filter'), extensions: ['lrcat'] }],
    })
    // A dialog that fails is treated like one that was cancelled, so the flag below is cleared in
    // both cases.
    const { filePaths } = await dialog.catch(() => ({ filePaths: [] }))
    isDialogOpen = false
    return filePaths
  }
  return async () => {
    trackTraining('style_manually_add_catalog', { style_id, style_creation_id })
    const paths = await choose()
    // The dialog can outlive the view that opened it, and what is chosen after that is not added.
    if (paths.length && isShown.current) void addChosenCatalogs(paths)
    const catalog_added_count = paths.length
    trackTraining('style_manually_add_catalog_outcome', { style_id, style_creation_id, catalog_added_count })
  }
}

/** Adds catalogs and reports damaged ones, because nothing else on the way to the builder does. */
export async function addChosenCatalogs(paths: readonly string[]): Promise<void> {
  // Must be awaited: only then are the new readings in the manager's snapshot, and look would
  // otherwise find nothing loading and stop too early.
  await catalogIndexingManager.addCatalogPaths(paths, { forceReindex: true })
  const look = () => {
    const chosen = catalogIndexingManager.getSnapshot().filter(({ catalogPath }) => paths.includes(catalogPath))
    if (chosen.some(({ isLoading }) => isLoading)) return
    // Stopping before the message keeps it to one, however many of the chosen catalogs are
    // damaged.
    stop()
    if (chosen.some(({ isError }) => isError))
      toast.error({ messageId: 'profiles.new.builder.selectionPanel.failedToScan' })
  }
  const stop = catalogIndexingManager.subscribe(look)
  // Called by hand because everything may have ended already, or no chosen path may exist. It has
  // to follow the line above, since look uses stop.
  look()
}

/** Returns a key that changes whenever a catalog has been read again. */
const keyOf = (index: ReturnType<CatalogIndexingManager['getSnapshot']>) =>
  index
    .flatMap(({ isReady, catalogPath, indexedAt }) => (isReady ? `${indexedAt} ${catalogPath}` : []))
    .sort()
    .join('\n')
