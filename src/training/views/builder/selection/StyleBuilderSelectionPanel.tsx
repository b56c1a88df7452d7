/*
 * Gathers the folders or collections of the given catalogs into one sorted list and passes it to
 * both toolbar and grid, so that selecting everything covers what is on show. With an empty list,
 * the body tells apart a scan that may still bring items from a result that is really empty. The
 * opened catalogs are reported on the side, once their data is there. The heading component is
 * exported for other panels with the same frame.
 */
import { useMemo } from 'react'
import { BuilderMainPanel, PanelHeading } from '../../../../ui/layout/columns.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import { type ItemView, orderByAvailability, type SortDirection } from '../../../model/selections.ts'
import type { BuilderActivity } from '../tabMemory.ts'
import type { BuilderCatalog } from '../useBuilderCatalogList.ts'
import { ItemGrid } from './ItemGrid.tsx'
import { IllustratedMessage, ScanningIllustration, SelectionEmptyState } from './messages.tsx'
import { SelectionToolbar } from './SelectionToolbar.tsx'
import { type CatalogContext, useOpenedCatalogsEvent } from './useOpenedCatalogsEvent.ts'

interface StyleBuilderSelectionPanelProps {
  /** The catalogs whose items are shown. */
  catalogs: readonly BuilderCatalog[]
  /** Whether more catalogs may still appear. */
  isAnyCatalogLoading: boolean
  activity: BuilderActivity
  sortDirection: SortDirection
  setSortDirection: (direction: SortDirection) => void
  view: ItemView
  setView: (view: ItemView) => void
  /**
   * While this is false, an empty list counts as unfinished and the event about opened catalogs is
   * held back.
   */
  hasAllBuilderListFirstData: boolean
  catalogContext: CatalogContext
}

/** Shows the folders or collections of the chosen catalogs. The preset is trained with those that are selected. */
export function StyleBuilderSelectionPanel(props: StyleBuilderSelectionPanelProps) {
  const { catalogs, activity, sortDirection, view, hasAllBuilderListFirstData, catalogContext } = props
  const { t } = useTranslation()
  // `view` doubles as the property name, so `folders` reads `catalog.folders`. The lists are
  // joined before sorting, so items of different catalogs can end up mixed. The memo holds only as
  // long as the parent passes the same `catalogs` array.
  const items = useMemo(
    () =>
      orderByAvailability(
        catalogs.flatMap(catalog => catalog[view]),
        sortDirection,
      ),
    [catalogs, view, sortDirection],
  )
  useOpenedCatalogsEvent({ catalogs, activity, catalogContext, hasData: hasAllBuilderListFirstData })
  // Part of the grid's key below. With all catalogs shown it stays empty, so the key is just
  // `folders`, and a catalog that turns up later does not throw the reader back to the top.
  // Otherwise the paths are included, and a different set of catalogs mounts a new grid.
  const chosen = catalogContext === 'all_catalogs' ? [] : catalogs.map(({ catalogPath }) => catalogPath)
  // Matters only when there are no items. Any one of the three reasons is enough to show the
  // scanning message instead of claiming that nothing was found.
  const mayFollow =
    catalogs.some(({ isLoading }) => isLoading) || props.isAnyCatalogLoading || !hasAllBuilderListFirstData
  return (
    <BuilderMainPanel
      header={<SelectionPanelHeading activity={activity} />}
      toolbar={<SelectionToolbar items={items} {...props} />}
    >
      {items.length > 0 ? (
        <ItemGrid
          key={[view, ...chosen].join('\n')} // a new choice of catalogs starts at the top
          {...{ items, view, activity, sortDirection }}
          label={t(`profiles.new.builder.toolbar.${view}View`)}
        />
      ) : mayFollow ? (
        <IllustratedMessage
          title={<Message id="profiles.new.builder.selectionPanelMultiCatalogs.scanning" />}
          illustration={<ScanningIllustration />}
        />
      ) : (
        <SelectionEmptyState view={view} />
      )}
    </BuilderMainPanel>
  )
}

/** Names one catalog, or all of them without a path. */
export function SelectionPanelHeading({ activity, catalogPath }: { activity: BuilderActivity; catalogPath?: string }) {
  // Without a path the name is empty, and `hasCatalogName` lets the message choose its wording
  // without testing the name itself.
  const catalogName = catalogPath ? tessaryApi.fileHelper.path.parse(catalogPath).base : ''
  return (
    <PanelHeading
      position="left"
      message={
        <Message
          id={`profiles.new.builder.selectionPanel.heading.${activity}`}
          values={{ hasCatalogName: !!catalogPath, catalogName }}
        />
      }
    />
  )
}
