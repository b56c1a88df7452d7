/*
 * Provides the toolbar menus for camera, date and lens. Each one turns its counted options from
 * the store into a common shape and leaves the rest to ListFilterMenu. That component reads the
 * effective filter of its type, hides itself if there are too few options, and passes clicks on a
 * row to useValueClick. The first row clears the filter instead.
 */
import { Calendar, Camera, type LucideIcon, Telescope } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import { selectCameraFilterOptions, selectDateFilterOptions, selectLensFilterOptions } from '../../filters/counts.ts'
import { selectStackedPlaces } from '../../filters/select.ts'
import { filterCleared } from '../../images/images.ts'
import type { FilterType } from '../../images/model/filter.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { CountedLabel, FilterMenu, useValueClick } from './FilterMenu.tsx'

/**
 * Filters by serial number and not by model, so two cameras of the same model are separate rows.
 */
export function CameraFilterMenu() {
  const { t } = useTranslation()
  const nameOf = (model: string, serial: string) => `${model} (${serial})`
  // `name` and `label` differ for the serial 'Unknown': the row shows a translated text, while the
  // button still shows the model with the serial in brackets.
  const options = useSelector(selectCameraFilterOptions).map(({ model, serial, count }) => ({
    value: serial,
    name: nameOf(model, serial),
    label: serial === 'Unknown' ? t('toolbar.filters.camera.unknownCameraSerial') : nameOf(model, serial),
    count,
  }))
  return (
    <ListFilterMenu
      type="SHOW_BY_CAMERA_MODEL"
      icon={Camera}
      label={t('toolbar.filters.camera.ariaLabel')}
      options={options}
      buttonText={(count, camera = t('toolbar.filters.camera.unknown')) =>
        t({ id: 'toolbar.filters.camera', values: { count, camera } })
      }
    />
  )
}

/**
 * Needs two dates to appear, because a single date would match the same photographs as no filter.
 * The date string is both the stored value and the visible text.
 */
export function DateFilterMenu() {
  const { t } = useTranslation()
  const options = useSelector(selectDateFilterOptions).map(({ date, count }) => ({ value: date, label: date, count }))
  return (
    <ListFilterMenu
      type="SHOW_BY_DATE"
      icon={Calendar}
      label={t('toolbar.filters.date.ariaLabel')}
      options={options}
      fewest={2}
      buttonText={(count, date = t('toolbar.filters.camera.unknown')) =>
        t({ id: 'toolbar.filters.date', values: { count, date } })
      }
    />
  )
}

/**
 * The lens name is value and label at once, so no separate `name` is needed. The default in
 * `buttonText` steps in when no chosen lens can be named.
 */
export function LensFilterMenu() {
  const { t } = useTranslation()
  const options = useSelector(selectLensFilterOptions).map(({ lens, count }) => ({ value: lens, label: lens, count }))
  return (
    <ListFilterMenu
      type="SHOW_BY_CAMERA_LENS"
      icon={Telescope}
      label={t('toolbar.filters.lens.ariaLabel')}
      options={options}
      buttonText={(count, lens = t('toolbar.filters.camera.unknown')) =>
        t({ id: 'toolbar.filters.lens', values: { count, lens } })
      }
    />
  )
}

interface ListFilterMenuProps {
  /**
   * Extract keeps just members of FilterType, so a type renamed there drops out of this union and
   * the menu that uses it no longer compiles.
   */
  type: Extract<FilterType, 'SHOW_BY_CAMERA_MODEL' | 'SHOW_BY_DATE' | 'SHOW_BY_CAMERA_LENS'>
  icon: LucideIcon
  label: string
  /** `name` is the text for the button. */
  options: readonly { value: string; label: string; name?: string; count: number }[]
  /** The minimum number of options. With fewer there is nothing to choose from. */
  fewest?: number
  /**
   * `count` is the number of chosen values. `name` is undefined if none is chosen or the first one
   * is not among the options.
   */
  buttonText: (count: number, name?: string) => ReactNode
}

function ListFilterMenu({ type, icon: Icon, label, options, fewest = 1, buttonText }: ListFilterMenuProps) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const [open, setOpen] = useState(false)
  // Falls back to a shared constant, since a new array from the selector would cause a render
  // after each store update.
  const values = useSelector((state: RootState) => selectEffectiveFilters(state)[type]?.param ?? none)
  const total = useSelector((state: RootState) => selectStackedPlaces(state).length)
  const click = useValueClick(
    type,
    options.map(({ value }) => value),
  )
  // Comes after the hooks, because their order must not change between renders. By default one
  // option is enough; with `fewest` at 2, a list of one hides the menu.
  if (options.length < fewest) return null
  // The button can name one value, and that is the first in the order of the filter, not of the
  // menu.
  const first = options.find(({ value }) => value === values[0])
  return (
    <FilterMenu
      open={open}
      setOpen={setOpen}
      label={label}
      icon={<Icon size={16} strokeWidth={values.length ? 2 : 1.5} aria-hidden />}
      isActive={values.length > 0}
      items={() => [
        {
          type: 'checkbox',
          showHeader: true,
          isSelected: !values.length,
          onClick: () => dispatch(filterCleared({ filterType: type })),
          content: (
            <CountedLabel count={total}>
              {t({ id: 'filters.advancedFilter.allItem', values: { filterType: type } })}
            </CountedLabel>
          ),
        },
        { type: 'divider' },
        ...options.map(({ value, label, count }) => ({
          type: 'checkbox' as const,
          isSelected: values.includes(value),
          onClick: (event: React.MouseEvent) => click(event, value),
          content: <CountedLabel count={count}>{label}</CountedLabel>,
        })),
      ]}
    >
      {buttonText(values.length, first?.name ?? first?.label)}
    </FilterMenu>
  )
}
/**
 * An array of `never` can stand in for a list of any element type.
 */
const none: readonly never[] = []
