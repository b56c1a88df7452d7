/*
 * Draws one catalog of the list as a row with two buttons: the main one selects the catalog, the
 * small one also opens an explanation beside the list. The row keeps no state of its own. Its
 * parent says whether it is active, and it counts as explained when the shared explainer holds its
 * path as id. As the explainer holds one id at a time, opening this row's explanation replaces
 * that of another row or of the totals.
 */
import { Info } from 'lucide-react'
import { type MouseEvent, useRef } from 'react'
import { cn } from '../../../../ui/cn.ts'
import { InfoIcon } from '../../../../ui/icons/commonIcons.tsx'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import { Spinner } from '../../../../ui/progress/Spinner.tsx'
import type { BuilderCatalog } from '../useBuilderCatalogList.ts'
import type { Explainer } from './explainer.ts'
import { CatalogFileIcon, DisconnectedCatalogIcon } from './icons.tsx'

interface CatalogTileProps {
  catalog: BuilderCatalog
  explainer: Explainer
  isActive: boolean
  selectCatalog: () => void
}

export function CatalogTile({ catalog, explainer, isActive, selectCatalog }: CatalogTileProps) {
  const { t } = useTranslation()
  const info = useRef<HTMLButtonElement>(null)
  const { catalogPath } = catalog
  const isExplained = explainer.state.id === catalogPath
  // Serves the info button and a right-click anywhere on the row, where preventDefault keeps the
  // browser's own menu from opening. The catalog is selected in both cases, even when the call
  // then closes the explanation.
  const explain = (event: MouseEvent) => {
    event.preventDefault()
    selectCatalog()
    if (isExplained) return explainer.hide()
    // The info button is measured even for a right-click, so the explanation opens at the same
    // spot either way. A button whose right edge is at 260 and top at 100 gives left 270 and top
    // 92.
    const { right, top } = info.current!.getBoundingClientRect()
    explainer.show({ id: catalogPath, left: right + 10, top: top - 8 })
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its button does the same
    <div
      data-testid="catalog-tile"
      onContextMenu={explain}
      className={cn(
        'group relative flex h-10 items-center rounded-sm text-13 transition-bg',
        isActive ? 'bg-puweto dark:bg-kahu' : 'hover:bg-ballBearing dark:hover:bg-white/5',
      )}
    >
      <button
        type="button"
        aria-pressed={isActive}
        title={catalogPath}
        onClick={() => {
          selectCatalog()
          // Closes an explanation that belongs to another row or to the totals, but leaves this
          // row's own open.
          if (!isExplained) explainer.hide()
        }}
        className={cn(
          'flex h-full min-w-0 grow items-center gap-2 rounded-sm px-2 text-left',
          catalog.availableImageCount <= 0 && 'opacity-50',
        )}
      >
        {catalog.isFromPreviousTrainingOnly ? <DisconnectedCatalogIcon /> : <CatalogFileIcon />}
        <span className="min-w-0 grow truncate" data-private="">
          {tessaryApi.fileHelper.path.parse(catalogPath).base}
        </span>
        <span className="shrink-0 group-focus-within:pr-7 group-hover:invisible">
          <CatalogStatus catalog={catalog} />
        </span>
      </button>
      <button
        ref={info}
        type="button"
        aria-label={t('viewModes.projectView.shotInfo')}
        aria-expanded={isExplained}
        onClick={explain}
        className="absolute right-1 flex size-[30px] items-center justify-center rounded-sm opacity-0 hover:bg-black/5 focus-visible:opacity-100 group-hover:opacity-100 dark:hover:bg-white/10"
      >
        <Info size={16} strokeWidth={1.5} aria-hidden />
      </button>
    </div>
  )
}

function CatalogStatus({ catalog }: { catalog: BuilderCatalog }) {
  if (catalog.isReady)
    return <CatalogCount selected={catalog.selectedImageCount} available={catalog.maxSelectableWithCurrentFilters} />
  // Neither ready nor failed means still being read. The icon below is thus left for failed
  // catalogs.
  if (!catalog.isError) return <Spinner variant="circular" size={14} />
  return (
    <span className="opacity-50">
      <InfoIcon />
    </span>
  )
}

/** Shows the numbers of selected and available images. */
export const CatalogCount = ({ selected, available }: { selected: number; available: number }) => (
  <span className={cn('shrink-0 text-11 tabular-nums', selected ? 'font-bold' : 'text-shadyLady dark:text-tyranus')}>
    <Message
      id="profiles.new.builder.catalogPanel.catalog.selectedOfAvailable"
      values={{ selectedCount: selected, availableCount: available }}
    />
  </span>
)
