/*
 * Offers toggles for colour labels, stars and flags, and keeps the chosen ones as three lists in
 * the builder form. The toggles come from one table built when the module loads, and each button
 * reads and writes the form by itself. Closing the section moves the lists into local state and
 * empties the filters; opening it puts them back. An empty list stands for no restriction.
 */
import { Flag, FlagOff } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { type ColorLabel, colorLabels } from '../../../../images/model/image.ts'
import { useStyleFilterAnalytics } from '../../../../styles/routeStyle.ts'
import { IconToggleButton } from '../../../../ui/buttons/IconToggleButton.tsx'
import { cn } from '../../../../ui/cn.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { ColorLabelDot } from '../../../../ui/ratings/ColorLabelDot.tsx'
import { StarIcon } from '../../../../ui/ratings/StarIcon.tsx'
import type { CatalogFilters } from '../../../model/catalogFilters.ts'
import { useBuilderForm } from '../form.ts'
import { BuilderTourStep } from '../tour/builderTour.tsx'
import { CollapsibleSection } from './CollapsibleSection.tsx'

type RatingFilters = Required<Pick<CatalogFilters, 'colorLabels' | 'starRatings' | 'pickedStatus'>>
/**
 * This one object is handed to the form each time the filters are cleared, so its arrays must
 * never be changed in place; the toggles build new ones instead.
 */
const none: RatingFilters = { colorLabels: [], starRatings: [], pickedStatus: [] }

/** Filters the chosen images by the photographer's ratings, colours and flags. While closed, it restricts nothing. */
export function RatingsFilterSection() {
  const { values, setFilters } = useBuilderForm()
  // The form may lack any of these lists, and a missing one counts as empty.
  const { colorLabels = [], starRatings = [], pickedStatus = [] } = values.filters
  const chosen = { colorLabels, starRatings, pickedStatus }
  // True when nothing is chosen in any list, which is when the button for all shows as pressed.
  const isAll = !(colorLabels.length || starRatings.length || pickedStatus.length)
  const [isOpen, setOpen] = useState(false)
  // Holds the choice only while the section is closed, and is null otherwise. It lives in this
  // component, so unmounting loses it.
  const [stash, setStash] = useState<RatingFilters | null>(null)
  // With three stars chosen, closing stores `starRatings: ['threeStars']` here and clears the
  // filter; the next opening writes it back and empties the stash. The first opening finds no
  // stash and leaves the filters alone.
  const toggle = (open: boolean) => {
    setOpen(open)
    if (!open) {
      setStash(chosen)
      setFilters(none)
    } else if (stash) {
      setStash(null)
      setFilters(stash)
    }
  }
  return (
    <div className="relative">
      <BuilderTourStep step={2} />
      <CollapsibleSection
        summary={<Message id="profiles.new.builder.settingsPanel.ratings.header" />}
        open={isOpen}
        onToggle={toggle}
      >
        <div className="grid grid-cols-6 gap-1">
          {toggles.map(one => (
            <FilterToggleButton key={one.value} {...one} />
          ))}
          <button
            type="button"
            aria-pressed={isAll}
            onClick={() => setFilters(none)}
            className={cn(
              'col-span-2 col-start-5 h-10 rounded-3 border font-bold text-11 uppercase transition-colors',
              'hover:border-stealthBomber dark:hover:border-arcticFox',
              isAll
                ? 'border-stealthBomber bg-ballBearing dark:border-arcticFox dark:bg-white/10'
                : 'border-cinderBlock dark:border-white/10',
            )}
          >
            <Message id="profiles.new.builder.settingsPanel.ratings.allButton" />
          </button>
        </div>
      </CollapsibleSection>
    </div>
  )
}

/**
 * Describes one button. `name` picks the list in the filters and `value` the entry in it. The
 * values also serve as React keys, so they must differ across all three kinds, not just within
 * one.
 */
interface RatingToggle {
  name: keyof RatingFilters
  value: RatingFilters[keyof RatingFilters][number]
  icon: (active: boolean) => ReactNode
  tooltip: ReactNode
  /** The filter's name in the statistics. */
  filter: string
  /**
   * Set for buttons in the right-hand columns, whose tooltip then opens to the left.
   */
  isAtEdge?: boolean
}

function FilterToggleButton({ name, value, icon, tooltip, filter, isAtEdge }: RatingToggle) {
  const { values, setFilters } = useBuilderForm()
  const tellFilter = useStyleFilterAnalytics()
  // Widened to plain strings, because `value` may belong to any of the three lists and `includes`
  // would not accept it otherwise.
  const list: readonly string[] = values.filters[name] ?? []
  const isActive = list.includes(value)
  return (
    <IconToggleButton
      freeWidth
      icon={({ active }) => icon(active)}
      state={isActive ? 'active' : 'inactive'}
      tooltip={tooltip}
      tooltipProps={isAtEdge ? { orientation: 'left' } : undefined}
      data-testid={value === 'noColor' ? 'color-filter-button-none' : undefined}
      onClick={() => {
        // Builds a new list with the value removed or appended: clicking one star turns
        // `['oneStar', 'noStar']` into `['noStar']`.
        setFilters({ [name]: isActive ? list.filter(other => other !== value) : [...list, value] })
        // Only switching a filter on is reported. `isActive` still holds the state from before the
        // click.
        if (!isActive) tellFilter(filter)
      }}
    />
  )
}

const stars = ['oneStar', 'twoStars', 'threeStars', 'fourStars', 'fiveStars'] as const

/**
 * Null means images without a label and becomes `noColor` in the filter, but `none` in the
 * statistics and the text `null` in the tooltip's values. A real colour is stored in lower case,
 * so `Blue` becomes `blue`.
 */
const colourToggle = (color: ColorLabel | null): RatingToggle => ({
  name: 'colorLabels',
  value: color ? (color.toLowerCase() as Lowercase<typeof color>) : 'noColor',
  icon: active => <ColorLabelDot color={color} active={active} />,
  tooltip: (
    <Message id="profiles.new.builder.settingsPanel.ratings.colorRating.tooltip" values={{ value: color ?? 'null' }} />
  ),
  filter: `show_by_color:${color?.toLowerCase() ?? 'none'}`,
  isAtEdge: color === 'Blue' || color === 'Purple',
})

/**
 * Stars are counted from 1 and the array from 0, so 3 gives `threeStars`. A count of 0 looks up
 * index -1, finds nothing and falls back to `noStar`.
 */
const starToggle = (count: number): RatingToggle => ({
  name: 'starRatings',
  value: stars[count - 1] ?? 'noStar',
  icon: active => (
    <span className={cn('flex items-center gap-px font-bold text-11', !active && 'opacity-60')}>
      {count}
      <span className="dark:invert">
        <StarIcon size={10} />
      </span>
    </span>
  ),
  tooltip: (
    <Message
      id="profiles.new.builder.settingsPanel.ratings.starRating.tooltip"
      values={{ value: count ? String(count) : 'null' }}
    />
  ),
  filter: `show_by_rating:${count}`,
  isAtEdge: count >= 4,
})

const flagToggle = (value: RatingFilters['pickedStatus'][number]): RatingToggle => ({
  name: 'pickedStatus',
  value,
  icon: active => <FlagStateIcon state={value} isDimmed={!active} />,
  tooltip: <Message id="profiles.new.builder.settingsPanel.ratings.flagStatus.tooltip" values={{ value }} />,
  filter: `show_by_flag:${value}`,
})

/**
 * The order here is the order on screen, in a grid of six columns. The six star buttons fill
 * exactly one row, provided the colours before them end at a row's edge; that is also what puts
 * four and five stars in the last two columns. The table must stay below the constants it uses,
 * since it is built at once.
 */
const toggles: readonly RatingToggle[] = [
  ...[null, ...colorLabels].map(colourToggle),
  ...[0, 1, 2, 3, 4, 5].map(starToggle),
  ...(['unflagged', 'flagged', 'rejected'] as const).map(flagToggle),
]

/** Draws the flag as the editing program shows it. */
function FlagStateIcon({ state, isDimmed }: { state: RatingFilters['pickedStatus'][number]; isDimmed: boolean }) {
  const style = { size: 16, strokeWidth: 1.5, 'aria-hidden': true, className: cn(isDimmed && 'opacity-60') }
  if (state === 'unflagged') return <FlagOff {...style} />
  if (state === 'flagged') return <Flag {...style} fill="currentColor" />
  // A rejected flag is an outline with a small cross at its lower right corner. The cross is text
  // beside the icon, so it has to be dimmed separately.
  return (
    <span className="relative">
      <Flag {...style} />
      <span className={cn('absolute -right-1 -bottom-1 font-bold text-10 leading-none', isDimmed && 'opacity-60')}>
        ×
      </span>
    </span>
  )
}
