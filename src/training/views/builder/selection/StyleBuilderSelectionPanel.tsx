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
  /** Those whose items are shown. */
  catalogs: readonly BuilderCatalog[]
  /** Others may still come. */
  isAnyCatalogLoading: boolean
  activity: BuilderActivity
  sortDirection: SortDirection
  setSortDirection: (direction: SortDirection) => void
  view: ItemView
  setView: (view: ItemView) => void
  hasAllBuilderListFirstData: boolean
  catalogContext: CatalogContext
}

/** The folders or collections of the chosen catalogs: what the photographer takes of them trains the preset. */
export function StyleBuilderSelectionPanel(props: StyleBuilderSelectionPanelProps) {
  const { catalogs, activity, sortDirection, view, hasAllBuilderListFirstData, catalogContext } = props
  const { t } = useTranslation()
  const items = useMemo(
    () =>
      orderByAvailability(
        catalogs.flatMap(catalog => catalog[view]),
        sortDirection,
      ),
    [catalogs, view, sortDirection],
  )
  useOpenedCatalogsEvent({ catalogs, activity, catalogContext, hasData: hasAllBuilderListFirstData })
  const chosen = catalogContext === 'all_catalogs' ? [] : catalogs.map(({ catalogPath }) => catalogPath)
  const mayFollow =
    catalogs.some(({ isLoading }) => isLoading) || props.isAnyCatalogLoading || !hasAllBuilderListFirstData
  return (
    <BuilderMainPanel
      header={<SelectionPanelHeading activity={activity} />}
      toolbar={<SelectionToolbar items={items} {...props} />}
    >
      {items.length > 0 ? (
        <ItemGrid
          key={[view, ...chosen].join('\n')} // other catalogs begin at the top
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

/** Of one catalog, or of all. */
export function SelectionPanelHeading({ activity, catalogPath }: { activity: BuilderActivity; catalogPath?: string }) {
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
