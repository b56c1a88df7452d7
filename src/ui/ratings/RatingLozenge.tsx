import { type ComponentProps, type MouseEvent, type Ref, useRef, useState } from 'react'
import type { ColorLabel } from '../../../platform/engine/contract.ts'
import { cn } from '../cn.ts'
import { isRepeatedClick } from '../keys/press.ts'
import { useTranslation } from '../locales/useTranslation.ts'
import { useLocalTheme } from '../ThemeRoot.tsx'
import { Tooltip, type TooltipProps } from '../tooltips/Tooltip.tsx'
import { type RatingZone, ratingZone, type Stars } from './ratingZone.ts'
import { StarRow } from './StarRow.tsx'

export interface RatingLozengeProps {
  rating: Stars | null
  color: ColorLabel | null
  isSelected?: boolean
  isActive?: boolean
  /** Makes the stars pale, because they are not saved yet. */
  isUnsaved?: boolean
  large?: boolean
  /** Use "dark" on a background that is dark in both themes. */
  variant?: 'default' | 'dark'
  tooltipOrientation?: TooltipProps['orientation']
  tooltipArrowOffset?: number
  /** The side on which the colour shows beside the stars. */
  colorRatingExpansionDirection?: 'horizontal' | 'left' | 'right'
  forceLozengeExpanded?: boolean
  /** Without this, the stars cannot be changed. */
  onRatingChange?: (rating: Stars | null) => void
  /** Called for a click beside the stars. */
  onColorMenuRequested?: () => void
}

const grounds: Record<ColorLabel, string> = {
  Red: 'bg-voltorb',
  Yellow: 'bg-abra',
  Green: 'bg-metapod',
  Blue: 'bg-gyarados',
  Purple: 'bg-rattata',
}

/** Shows the stars of an image on its colour label. */
export function RatingLozenge(props: RatingLozengeProps) {
  return props.onRatingChange ? <LiveLozenge {...props} /> : <Lozenge {...props} />
}

/** Stars that follow the pointer, and that a click sets. */
function LiveLozenge(props: RatingLozengeProps) {
  const { rating, color, isUnsaved, onRatingChange, onColorMenuRequested } = props
  const { t } = useTranslation()
  const row = useRef<HTMLSpanElement>(null)
  const [zone, setZone] = useState<RatingZone>(null)
  const hovered = typeof zone === 'number' ? zone : 0

  const zoneAt = ({ clientX }: MouseEvent) =>
    ratingZone(clientX, row.current!.getBoundingClientRect(), !!onColorMenuRequested)
  function click(event: MouseEvent) {
    event.stopPropagation()
    if (isRepeatedClick(event)) return
    const clicked = zoneAt(event)
    if (clicked === 'edge') onColorMenuRequested?.()
    else if (clicked) onRatingChange?.(clicked === rating ? null : clicked)
  }

  const given = t({ id: 'onboarding.cullingDemo.metadata.stars', values: { rating: rating ?? 0 } })
  const colour = color && t({ id: 'toolbar.filters.color.value.ariaLabel', values: { color } })
  return (
    <Tooltip
      text={hovered > 0 && t({ id: 'shortcuts.shortcut.applyStarRating', values: { rating: hovered } })}
      shortcut={`rate-${hovered}-star`}
      orientation={props.tooltipOrientation}
      arrowOffset={props.tooltipArrowOffset}
      hideOnClick
      hideOnWheel
    >
      <Lozenge
        {...props}
        forceLozengeExpanded={props.forceLozengeExpanded || (zone !== null && !!onColorMenuRequested)}
        hovered={hovered}
        row={row}
        span={{
          role: 'img',
          'aria-label': [given, colour].filter(Boolean).join(', '),
          'aria-busy': isUnsaved,
          onMouseMove: event => setZone(zoneAt(event)),
          onMouseLeave: () => setZone(null),
          onPointerDown: event => event.stopPropagation(),
          onClick: click,
        }}
      />
    </Tooltip>
  )
}

interface LozengeProps extends RatingLozengeProps {
  hovered?: number
  row?: Ref<HTMLSpanElement>
  span?: ComponentProps<'span'>
}

function Lozenge({ hovered, row, span, ...props }: LozengeProps) {
  const { rating, color, isUnsaved, large, forceLozengeExpanded: isWide } = props
  const { colorRatingExpansionDirection: side = 'horizontal' } = props
  const { isLight, ground } = useLook(props)
  return (
    <span
      {...span}
      data-clicks-before-keys
      data-thumbnail-rating={String(rating)}
      data-thumbnail-color={String(color)}
      className={cn(
        'inline-flex cursor-default items-center rounded-full hover:transition-[padding,background-color] hover:duration-150',
        large ? 'px-[4px] py-[2px]' : 'px-[3px] py-[2px]',
        isWide && side !== 'right' && (large ? 'pl-[16px]' : 'pl-[15px]'),
        isWide && side !== 'left' && (large ? 'pr-[16px]' : 'pr-[15px]'),
        isUnsaved && 'opacity-60',
        ground,
      )}
    >
      {/* a star that is drawn anew under a quick click would swallow it */}
      <span ref={row} className="pointer-events-none inline-flex items-center">
        <StarRow size={large ? 12 : 8} isLight={isLight} given={rating ?? 0} hovered={hovered} />
      </span>
    </span>
  )
}

/** Returns the colours. Selected thumbnails are dark in the light theme; the active one is light in the dark theme. */
function useLook({ color, variant, isActive, isSelected }: RatingLozengeProps): { isLight: boolean; ground: string } {
  const isDarkTheme = useLocalTheme() === 'dark'
  if (color) return { isLight: color !== 'Yellow', ground: grounds[color] }
  if (variant === 'dark') return { isLight: true, ground: 'bg-gumboot' }
  if (isActive) return { isLight: !isDarkTheme, ground: 'bg-gumboot dark:bg-cinderBlock' }
  if (isSelected) return { isLight: true, ground: 'bg-stealthBomber' }
  return { isLight: isDarkTheme, ground: 'bg-cinderBlock dark:bg-plagueis' }
}
