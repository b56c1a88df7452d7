/*
 * Draws the rows of joined toolbar buttons that filter by rating, colour label and tag, each
 * button with its count. The exported components supply a selector for the counts and functions
 * for the icon and texts of a value. The generic ValueButtons combines these with the effective
 * filter of its type to mark the pressed buttons, and sends clicks to clickFilterValue.
 */
import type { ReactNode } from 'react'
import { useSelector, useStore } from 'react-redux'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import { clickFilterValue } from '../../filters/clicks.ts'
import { selectColorCounts, selectRatingCounts, selectTagCounts } from '../../filters/counts.ts'
import type { ValueCount } from '../../filters/model/counts.ts'
import type { FilterType, FilterValue } from '../../images/model/filter.ts'
import { cn } from '../../ui/cn.ts'
import { TagStateIcon } from '../../ui/icons/tagStateIcons.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ColorLabelDot } from '../../ui/ratings/ColorLabelDot.tsx'
import { RatingFilterIcon } from '../../ui/ratings/RatingFilterIcon.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { groupThousands, isAllButOne } from './FilterMenu.tsx'

/**
 * A photograph without a rating has the value null. The icon draws it as 0, the accessible name
 * has a text of its own, and the tooltip message receives the word 'null'.
 */
export function RatingFilterButtons() {
  const { t } = useTranslation()
  return (
    <ValueButtons
      type="SHOW_BY_RATING"
      label={t('toolbar.filters.rating.ariaLabel')}
      counts={selectRatingCounts}
      icon={(rating, isActive) => <RatingFilterIcon rating={rating ?? 0} isActive={isActive} />}
      tooltip={value => t({ id: 'toolbar.filters.starRating', values: { value: String(value) } })}
      name={value => (value === null ? t('toolbar.filters.rating.none.ariaLabel') : String(value))}
    />
  )
}

/**
 * As with ratings, one button stands for no colour. It gets its own accessible name, while the
 * tooltip message has to deal with the word 'null'.
 */
export function ColorFilterButtons() {
  const { t } = useTranslation()
  return (
    <ValueButtons
      type="SHOW_BY_COLOR"
      label={t('toolbar.filters.color.ariaLabel')}
      counts={selectColorCounts}
      icon={(color, isActive) => <ColorLabelDot color={color} active={isActive} />}
      tooltip={value => t({ id: 'toolbar.filters.color', values: { value: String(value) } })}
      name={color =>
        color
          ? t({ id: 'toolbar.filters.color.value.ariaLabel', values: { color } })
          : t('toolbar.filters.color.none.ariaLabel')
      }
    />
  )
}

/**
 * Tag values go into the messages unchanged, as there is no case without a value to treat apart.
 */
export function TagFilterButtons() {
  const { t } = useTranslation()
  return (
    <ValueButtons
      type="SHOW_BY_TAG"
      label={t('toolbar.filters.tag.ariaLabel')}
      counts={selectTagCounts}
      icon={(tag, isActive) => <TagStateIcon tagState={tag} active={isActive} />}
      tooltip={tag => t({ id: 'toolbar.filters.tagged', values: { tag } })}
      name={tag => t({ id: 'toolbar.filters.tagged.ariaLabel', values: { tag } })}
    />
  )
}

/**
 * `Value` ties the selector to the three functions, so an icon or text that cannot handle a value
 * from the counts does not compile.
 */
interface ValueButtonsProps<Value> {
  type: FilterType
  label: string
  /**
   * A selector and not a list, so each row subscribes to its own counts.
   */
  counts: (state: RootState) => readonly ValueCount<Value>[]
  icon: (value: Value, isActive: boolean) => ReactNode
  tooltip: (value: Value) => ReactNode
  /**
   * A plain string, unlike the tooltip, because it becomes the aria-label.
   */
  name: (value: Value) => string
}

/**
 * `look` gathers `icon`, `tooltip` and `name`, which are called once per button.
 */
function ValueButtons<Value extends FilterValue>({ type, label, counts, ...look }: ValueButtonsProps<Value>) {
  const store = useStore() as AppStore
  // Undefined without an effective filter of this type. No empty array is created here, so the
  // selector result stays stable.
  const values = useSelector((state: RootState) => selectEffectiveFilters(state)[type]?.param)
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a row of joined buttons
    <div role="group" aria-label={label} className="flex shrink-0">
      {useSelector(counts).map(({ value, count }) => {
        // The double negation turns undefined into false. Otherwise aria-pressed would be left out
        // and the button would not be announced as a toggle.
        const isActive = !!values?.includes(value)
        // Neighbours overlap by one pixel to share a border, and the active button is raised so
        // that its border is not covered. The rounded outer corners depend on a div around the
        // button being a first or last child, so a change to the wrapper can lose them. A count of
        // zero is dimmed but can still be clicked.
        return (
          <Tooltip key={value} text={look.tooltip(value)} arrowOffset={7} hideOnClick>
            <button
              type="button"
              aria-pressed={isActive}
              aria-label={look.name(value)}
              data-testid={`filter-${type}-${value}`}
              onClick={event => clickFilterValue(store, type, value, isAllButOne(event))}
              className={cn(
                '-mr-px flex h-9 w-8 flex-col items-center justify-end gap-0.5 border pb-1',
                'in-[div:first-child>&]:rounded-l-3 in-[div:last-child>&]:rounded-r-3',
                isActive
                  ? 'relative z-1 border-stealthBomber bg-caspar text-stealthBomber dark:border-white dark:bg-white/10 dark:text-arcticFox'
                  : 'border-cinderBlock bg-arcticFox text-gumboot hover:bg-white dark:border-gumboot dark:bg-kahu dark:text-cinderBlock dark:hover:bg-white/10',
              )}
            >
              <span className="flex h-4 items-center">{look.icon(value, isActive)}</span>
              <span className={cn('max-w-full truncate text-9 leading-none tabular-nums', !count && 'opacity-50')}>
                {groupThousands(count)}
              </span>
            </button>
          </Tooltip>
        )
      })}
    </div>
  )
}
