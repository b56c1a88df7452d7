import { ListFilter, X } from 'lucide-react'
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectHasActiveFilters } from '../../filters/activeFilters.ts'
import { selectStackedPlaces, selectVisibleOrder } from '../../filters/select.ts'
import { allFiltersCleared, filtersOpenSet } from '../../images/images.ts'
import { selectActiveFilterTypes } from '../../projects/select.ts'
import { ActiveToolbarUnderline } from '../../ui/buttons/ActiveToolbarUnderline.tsx'
import { Button } from '../../ui/buttons/Button.tsx'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { FilterMoreMenu } from './FilterMoreMenu.tsx'
import { filterSlots, selectOfferedSlots } from './slots.ts'
import { ToolbarScrollArea } from './ToolbarScrollArea.tsx'

/** The panel with the filters. While it is closed, all photographs are shown. */
export function FilterPanel() {
  const { t } = useTranslation()
  const isOpen = useSelector((state: RootState) => state.images.filtersOpen)
  const types = useSelector(selectActiveFilterTypes)
  const offered = useSelector(selectOfferedSlots)
  const isFiltering = useSelector(selectHasActiveFilters)
  return (
    <>
      <FilterPanelToggle isOpen={isOpen} />
      {isOpen && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a part of a toolbar
        <div
          role="group"
          aria-label={t('toolbar.filters.panel.ariaLabel')}
          className="flex min-w-0 items-center gap-2 border-cinderBlock border-x bg-caspar px-1 dark:border-kahu dark:bg-tui"
        >
          <ToolbarScrollArea start={<FilterPanelNotch />}>
            {filterSlots.map(
              ({ type, Control }) => types.includes(type) && offered.includes(type) && <Control key={type} />,
            )}
          </ToolbarScrollArea>
          {isFiltering && <FilterCountAndClear />}
          <FilterMoreMenu />
        </div>
      )}
    </>
  )
}

/** A notch in the edge of the panel, next to its button. */
const FilterPanelNotch = () => (
  <svg
    width="6"
    height="12"
    viewBox="0 0 6 12"
    aria-hidden="true"
    className="absolute top-1/2 -left-[5px] -mt-[6px] fill-white stroke-cinderBlock dark:fill-kahu dark:stroke-kahu"
  >
    <path d="M0 .5l5 5.5-5 5.5" />
  </svg>
)

function FilterPanelToggle({ isOpen }: { isOpen: boolean }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  return (
    <ToolbarButton
      isActive={isOpen}
      label={t('toolbar.filters.toggle.ariaLabel')}
      tooltipText={t(isOpen ? 'toolbar.filters.closeFilters' : 'toolbar.filters.openFilters')}
      orientation="right"
      className="group"
      onClick={() => dispatch(filtersOpenSet(!isOpen))}
    >
      <ListFilter size={18} strokeWidth={1.5} aria-hidden className={isOpen ? 'group-hover:hidden' : undefined} />
      {isOpen && <X size={18} strokeWidth={1.5} aria-hidden className="hidden group-hover:block" />}
      {isOpen && <ActiveToolbarUnderline />}
    </ToolbarButton>
  )
}

function FilterCountAndClear() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const totalCount = useSelector((state: RootState) => selectStackedPlaces(state).length)
  const filteredCount = useSelector((state: RootState) => selectVisibleOrder(state).places.length)
  const counts = { filteredCount, totalCount }
  return (
    <div className="flex shrink-0 flex-col items-center gap-0.5">
      <Tooltip text={t('toolbar.filters.clearTooltipShort')} hideOnClick>
        <Button
          disablePadding
          minWidth={48}
          className="h-[18px] rounded-xs px-2 font-extrabold text-8 uppercase transition-none"
          onClick={() => dispatch(allFiltersCleared())}
        >
          {t('toolbar.filters.clearButton')}
        </Button>
      </Tooltip>
      {totalCount > 0 && (
        <Tooltip text={<Message id="toolbar.filters.showingCount" values={counts} />}>
          <span role="status" className="block max-w-[72px] truncate text-8 tabular-nums">
            <Message id="toolbar.filters.showingCountShort" values={counts} autoFormatNumberValues={{}} />
          </span>
        </Tooltip>
      )}
    </div>
  )
}
