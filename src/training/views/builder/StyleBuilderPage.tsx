/*
 * Lays out the style builder and holds the state that its panels share: the activity, the sort
 * order, the view and the chosen catalogs. The form's values and the catalog list are combined
 * into one builder list; during a review, a copy narrowed to the selection takes its place in the
 * catalog and selection panels. The activity and the chosen paths are also written to the tab
 * memory, so that reopening the tab restores them. The hooks depend on their order, since the
 * chosen catalogs are picked from the list that the review may have narrowed.
 */
import { useState } from 'react'
import { useLocation } from 'react-router'
import { tabManager } from '../../../projects/tabManager.ts'
import { useCurrentStyleIds } from '../../../styles/routeStyle.ts'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { narrowedToSelection } from '../../model/builderCatalogs.ts'
import type { CatalogList } from '../../model/catalogList.ts'
import type { ItemView, Selections, SortDirection } from '../../model/selections.ts'
import { trackTrainingView } from '../events.ts'
import { StyleBuilderCatalogsPanel } from './catalogs/StyleBuilderCatalogsPanel.tsx'
import { useBuilderForm } from './form.ts'
import { StyleBuilderContextBar } from './StyleBuilderContextBar.tsx'
import { CatalogStatusPanel } from './selection/CatalogStatusPanel.tsx'
import { StyleBuilderSelectionPanel } from './selection/StyleBuilderSelectionPanel.tsx'
import { StyleBuilderSettingsPanel } from './settings/StyleBuilderSettingsPanel.tsx'
import { type BuilderActivity, styleBuilderTabMemory, tabOfStyle } from './tabMemory.ts'
import { BuilderTourProvider } from './tour/builderTour.tsx'
import { QuickstartVideoPrompt } from './tour/QuickstartVideoPrompt.tsx'
import { type BuilderCatalogList, useBuilderCatalogList } from './useBuilderCatalogList.ts'

interface StyleBuilderPageProps {
  catalogList: CatalogList
  manuallyAddCatalogs: () => void
}

/** Shows the catalogs, their contents and the training settings from left to right. */
export function StyleBuilderPage({ catalogList, manuallyAddCatalogs }: StyleBuilderPageProps) {
  const { values } = useBuilderForm()
  const { profileId } = values
  const { activity, setActivity } = useActivity(profileId)
  const [sortDirection, setSortDirection] = useState<SortDirection>('desc')
  const [view, setView] = useState<ItemView>('folders')
  const list = useBuilderCatalogList(values, catalogList, sortDirection)
  const review = useReview(activity, values.selections, list)
  // Only the catalog arrays are narrowed for a review. Totals and the loading state are still
  // those of the full list, which is why the settings panel reads its numbers from list.
  const shown = review?.list ?? list
  const { activeCatalogPaths, isAllCatalogsView, selectCatalogs, setIsAllCatalogsView } = useChosenCatalogs(
    profileId,
    shown.catalogs,
    activity,
  )
  useOpenedEvent(catalogList, activity)

  // Paths remembered from an earlier visit may no longer be in the list, so chosen can be shorter
  // than activeCatalogPaths, or empty.
  const chosen = shown.catalogs.filter(({ catalogPath }) => activeCatalogPaths.includes(catalogPath))
  const [only] = chosen
  // Everything except the view of all catalogs and exactly one chosen catalog counts as a drive,
  // including no match at all. The 'individual_catalog' case therefore guarantees that only is
  // defined where the status panel uses it.
  const catalogContext = isAllCatalogsView
    ? 'all_catalogs'
    : chosen.length === 1
      ? 'individual_catalog'
      : 'individual_drive'
  return (
    <BuilderTourProvider>
      <div className="relative flex h-full flex-col">
        <StyleBuilderContextBar activity={activity} setActivity={setActivity} />
        <div className="flex min-h-0 grow">
          <StyleBuilderCatalogsPanel
            catalogList={shown}
            {...{ activeCatalogPaths, selectCatalogs, isAllCatalogsView, setIsAllCatalogsView }}
            {...{ manuallyAddCatalogs, activity }}
          />
          {catalogContext === 'individual_catalog' && !only!.isReady ? (
            <CatalogStatusPanel catalog={only!} />
          ) : (
            <StyleBuilderSelectionPanel
              catalogs={isAllCatalogsView ? shown.readyCatalogs : chosen}
              isAnyCatalogLoading={shown.isAnyCatalogLoading}
              hasAllBuilderListFirstData={!list.isLoading}
              {...{ activity, sortDirection, setSortDirection, view, setView, catalogContext }}
            />
          )}
          <StyleBuilderSettingsPanel
            totalSelected={list.totalSelected}
            learnedBefore={list.trainingDataCatalogs.reduce((sum, { imageCount }) => sum + imageCount, 0)}
            activity={activity}
          />
        </div>
        <QuickstartVideoPrompt activity={activity} />
      </div>
    </BuilderTourProvider>
  )
}

/** Remembers whether the photographer is adding images or reviewing them. */
function useActivity(styleId: string) {
  const { pathname, search } = useLocation()
  const [activity, setActivity] = useState<BuilderActivity>(() => {
    // An activity in the address wins over the remembered one; any other value there is ignored.
    // Without either, the builder starts with 'add'.
    const asked = new URLSearchParams(search).get('activity')
    if (asked === 'add' || asked === 'review') return asked
    return styleBuilderTabMemory.getTabContext(styleId)?.activity ?? 'add'
  })
  // The pathname is stored without the search part. If ?activity=review stayed in the tab's route,
  // it would override the remembered activity on each reopening.
  useRunOnce(() => {
    const tab = tabOfStyle(styleId)
    if (tab) tabManager.setRoute(pathname, tab.id) // the photographer's own choice counts when the tab opens again
  })
  return {
    activity,
    setActivity(next: BuilderActivity) {
      setActivity(next)
      styleBuilderTabMemory.remember(styleId, { activity: next })
    },
  }
}

/** Keeps what was selected at the start of the review in sight while the photographer changes it. */
function useReview(activity: BuilderActivity, selections: Selections, list: BuilderCatalogList) {
  const [snapshot, setSnapshot] = useState<Selections | null>(activity === 'review' ? selections : null)
  // The snapshot is taken while rendering, when the review starts, and dropped when it ends, so
  // the next review starts from the selection of that time. Each condition becomes false once its
  // state is set, which prevents an endless loop of renders.
  if (activity === 'review' && !snapshot) setSnapshot(selections)
  if (activity !== 'review' && snapshot) setSnapshot(null)
  if (activity !== 'review') return undefined
  // Narrowing by the snapshot, not by the current selections, is what lets a deselected folder
  // stay visible and be selected again. The fallback covers the pass in which the snapshot has
  // only just been requested.
  const catalogs = narrowedToSelection(list.catalogs, snapshot ?? selections)
  return { list: { ...list, catalogs, readyCatalogs: catalogs.filter(({ isReady }) => isReady) } }
}

/** Remembers whose folders are shown: those of one catalog, one drive, or all catalogs. */
function useChosenCatalogs(styleId: string, catalogs: readonly { catalogPath: string }[], activity: BuilderActivity) {
  const [remembered] = useState(() => styleBuilderTabMemory.getTabContext(styleId)?.selectedCatalogPaths)
  const [activeCatalogPaths, setActive] = useState(remembered ?? catalogs.slice(0, 1).map(c => c.catalogPath))
  // With nothing remembered, or an empty list, all catalogs are shown, although the first
  // catalog's path may already be in activeCatalogPaths.
  const [isAllCatalogsView, setAll] = useState(!remembered?.length)
  const [checked, setChecked] = useState<BuilderActivity | null>(null)
  // Runs on the first render and after each change of activity, but not when the catalogs change.
  // So a review that would show none of the chosen catalogs opens with all of them, while
  // deselecting during the review does not switch the view.
  if (checked !== activity) {
    setChecked(activity)
    const isAnyShown = catalogs.some(({ catalogPath }) => activeCatalogPaths.includes(catalogPath))
    if (activity === 'review' && !isAnyShown) setAll(true)
  }
  return {
    activeCatalogPaths,
    isAllCatalogsView,
    selectCatalogs(paths: readonly string[]) {
      setActive(paths)
      setAll(false)
      styleBuilderTabMemory.remember(styleId, { selectedCatalogPaths: paths })
    },
    // Leaves the chosen paths alone, in the state and in the tab memory, so a reopened tab returns
    // to the last chosen paths.
    setIsAllCatalogsView: () => setAll(true),
  }
}

function useOpenedEvent(list: CatalogList, mode: BuilderActivity): void {
  const [style_id, style_creation_id] = useCurrentStyleIds()
  useRunOnce(() =>
    trackTrainingView('style_builder_opened', {
      style_id,
      style_creation_id,
      mode,
      ready_catalog_count: list.readyCatalogCount,
      known_catalog_count: list.catalogCount,
      available_image_count: list.totalAvailable,
      total_image_count: list.totalUnfiltered,
    }),
  )
}
