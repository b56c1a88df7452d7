/*
 * Draws one icon button for each sort option the user has chosen to see, plus a dropdown that
 * decides which options those are. Both parts read the visible options and the current sort from
 * the store and write back by dispatching, so they stay in step without passing props to each
 * other. A click on a button changes the sort; a tick in the menu changes the visible set, and
 * also the sort if toggledSortOptions returns a different current one. Both ask useIsWaiting
 * whether an option's data is there yet.
 */
import { ArrowDownAZ, ArrowUpDown, ClockArrowDown, ClockArrowUp, ListOrdered, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { selectSortOption } from '../../../filters/order.ts'
import { setSortOption } from '../../../images/images.ts'
import type { SortKey } from '../../../images/model/sort.ts'
import { selectVisibleSortOptions } from '../../../preferences/select.ts'
import { preferencesActions } from '../../../preferences/state.ts'
import { selectAreScenesReady, selectIsActiveProjectMetadataRead } from '../../../projects/select.ts'
import { ActiveToolbarUnderline } from '../../../ui/buttons/ActiveToolbarUnderline.tsx'
import { ToolbarButton } from '../../../ui/buttons/ToolbarButton.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../../ui/menus/DropdownMenu.tsx'
import { menuPopupZIndex } from '../../../ui/menus/MenuPopup.tsx'
import { ProgressLoaderBorder } from '../../../ui/progress/ProgressLoaderBorder.tsx'
import { offeredSortOptions, type SortOption, toggledSortOptions } from '../model/sortOptions.ts'

/**
 * The order of these keys is the order of the buttons, because SortOptionButtons walks over
 * Object.keys. The menu has its own order, from offeredSortOptions.
 */
const icons: Record<SortOption, LucideIcon> = {
  sceneRank: ListOrdered,
  captureTime: ClockArrowDown,
  filename: ArrowDownAZ,
  captureTimeReverse: ClockArrowUp,
}

/** The buttons of the chosen sort options, and the menu that chooses them. */
export function SortOptionButtons() {
  const visible = useSelector(selectVisibleSortOptions)
  return (
    <div className="flex shrink-0 items-center">
      {(Object.keys(icons) as SortOption[]).map(
        option => visible.includes(option) && <SortOptionButton key={option} option={option} />,
      )}
      <SortOptionsMenu />
    </div>
  )
}

/**
 * Returns whether the engine is still finding the data for a sort option. Until then, photographs are sorted by
 * something else.
 */
function useIsWaiting(): (option: SortOption) => boolean {
  // Ranking by scene needs the scenes, both capture times need the metadata, and the filename
  // needs neither, so it never waits. The hook returns a function so that the menu can ask about
  // each option inside a map, where calling hooks would break React's rule of a fixed hook order.
  const areScenesReady = useSelector(selectAreScenesReady)
  const isRead = useSelector(selectIsActiveProjectMetadataRead)
  return option => (option === 'sceneRank' ? !areScenesReady : option !== 'filename' && !isRead)
}

function SortOptionButton({ option }: { option: SortOption }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const isActive = useSelector(selectSortOption) === option
  // Loading only adds a progress border and changes the tooltip. The button can still be clicked,
  // so an option may be chosen before its data is there.
  const isLoading = useIsWaiting()(option)
  const Icon = icons[option]
  return (
    <ToolbarButton
      isActive={isActive}
      className="w-8"
      label={t(`toolbar.button.sort.${option}.ariaLabel`)}
      tooltipText={t({ id: `toolbar.button.sort.${option}`, values: { isLoading: String(isLoading) } } as never)}
      orientation="right"
      data-testid={`sort-${option}`}
      onClick={() => {
        // A click on the active option ends here, so it neither dispatches the same sort again nor
        // counts as a change in the analytics.
        if (isActive) return
        dispatch(setSortOption(option))
        track('set_project_sort_option', { sortOption: option })
      }}
    >
      <Icon size={18} strokeWidth={isActive ? 2 : 1.5} aria-hidden />
      {isLoading && <ProgressLoaderBorder />}
      {isActive && <ActiveToolbarUnderline />}
    </ToolbarButton>
  )
}

function SortOptionsMenu() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const [open, setOpen] = useState(false)
  const visible = useSelector(selectVisibleSortOptions)
  const current = useSelector(selectSortOption)
  const isWaiting = useIsWaiting()

  function toggle(option: SortOption) {
    // Hiding or showing an option can affect the sort itself, so the current option goes in and
    // both the new visible list and the option to sort by come out.
    const next = toggledSortOptions(visible, option, current)
    track('set_visible_sort_options', { visibleSortOptions: next.visible })
    dispatch(preferencesActions.setVisibleSortOptions(next.visible))
    // The sort is set only if it differs, so ticking an unrelated option leaves the order of the
    // photographs alone.
    if (next.current !== current) dispatch(setSortOption(next.current as SortKey))
  }
  const label = t('toolbar.button.sortOptions.label')
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={label}
      offset={10}
      zIndex={menuPopupZIndex}
      buttonTooltipText={label}
      buttonTooltipOrientation="right"
      buttonClassName="flex size-[30px] items-center justify-center rounded-sm text-shadyLady hover:bg-ballBearing aria-expanded:text-stealthBomber dark:text-tyranus dark:aria-expanded:text-arcticFox dark:hover:bg-white/10"
      icon={<ArrowUpDown size={16} strokeWidth={1.5} aria-hidden />}
      items={offeredSortOptions.map(option => {
        const content = t(`toolbar.button.sortOptions.${option}`)
        // A waiting option becomes a spinner row without a click handler, so it can't be shown or
        // hidden until its data is there.
        if (isWaiting(option)) return { type: 'spinner', content }
        const isSelected = visible.includes(option)
        // The last visible option can't be unticked. With only filename visible, its row is
        // disabled and has a tooltip with the reason; with filename and captureTime visible, both
        // rows can be clicked.
        const isOnly = isSelected && visible.length === 1
        return {
          type: 'checkbox',
          isSelected,
          disabled: isOnly,
          tooltipText: isOnly ? t('toolbar.sortOptions.atLeastOne') : undefined,
          onClick: () => toggle(option),
          content,
        }
      })}
    />
  )
}
