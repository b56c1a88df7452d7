import { type MouseEvent, useRef, useState } from 'react'
import type { ColorLabel } from '../../../platform/engine/contract.ts'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import { Tooltip, type TooltipProps } from '../tooltips/Tooltip.tsx'
import { type RatingZone, ratingZone, type Stars } from './ratingZone.ts'
import { StarIcon } from './StarIcon.tsx'

export interface RatingLozengeProps {
  rating: Stars | null
  color: ColorLabel | null
  isSelected?: boolean
  isActive?: boolean
  /** Pale: not safe yet. */
  isUnsaved?: boolean
  large?: boolean
  /** On a dark ground in both themes. */
  variant?: 'default' | 'dark'
  tooltipOrientation?: TooltipProps['orientation']
  tooltipArrowOffset?: number
  /** Where the colour comes out from under the stars. */
  colorRatingExpansionDirection?: 'horizontal' | 'left' | 'right'
  forceLozengeExpanded?: boolean
  /** Without it, it only shows. */
  onRatingChange?: (rating: Stars | null) => void
  /** Of a click beside the stars. */
  onColorMenuRequested?: () => void
}

const grounds: Record<ColorLabel, string> = {
  Red: 'bg-voltorb',
  Yellow: 'bg-abra',
  Green: 'bg-metapod',
  Blue: 'bg-gyarados',
  Purple: 'bg-rattata',
}
const stars: readonly Stars[] = [1, 2, 3, 4, 5]

/** The stars of an image on its colour label. They follow the pointer, and a click gives them. */
export function RatingLozenge(props: RatingLozengeProps) {
  const { rating, color, isUnsaved, large, onRatingChange, onColorMenuRequested } = props
  const { colorRatingExpansionDirection: side = 'horizontal' } = props
  const { t } = useTranslation()
  const row = useRef<HTMLSpanElement>(null)
  const [zone, setZone] = useState<RatingZone>(null)
  const hovered = typeof zone === 'number' ? zone : 0
  const isWide = props.forceLozengeExpanded || (zone !== null && !!onColorMenuRequested)
  const { isLight, ground } = useLook(props)

  const zoneAt = ({ clientX }: MouseEvent) =>
    ratingZone(clientX, row.current!.getBoundingClientRect(), !!onColorMenuRequested)
  function click(event: MouseEvent) {
    event.stopPropagation()
    const clicked = zoneAt(event)
    if (clicked === 'edge') onColorMenuRequested?.()
    else if (clicked) onRatingChange?.(clicked === rating ? null : clicked)
  }
  const mouse = onRatingChange && {
    onMouseMove: (event: MouseEvent) => setZone(zoneAt(event)),
    onMouseLeave: () => setZone(null),
    onPointerDown: (event: MouseEvent) => event.stopPropagation(),
    onClick: click,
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
      <span
        role="img"
        aria-label={[given, colour].filter(Boolean).join(', ')}
        aria-busy={isUnsaved}
        data-thumbnail-rating={String(rating)}
        data-thumbnail-color={String(color)}
        {...mouse}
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
        <span ref={row} className={cn('pointer-events-none inline-flex items-center', large ? 'gap-[2px]' : 'gap-px')}>
          {stars.map(star => (
            <Slot
              key={star}
              size={large ? 12 : 8}
              isLight={isLight}
              isGiven={star <= (rating ?? 0)}
              isHovered={star <= hovered}
            />
          ))}
        </span>
      </span>
    </Tooltip>
  )
}

interface SlotProps {
  size: number
  isLight: boolean
  isGiven: boolean
  isHovered: boolean
}
function Slot({ size, isLight, isGiven, isHovered }: SlotProps) {
  if (isGiven || isHovered)
    return <StarIcon size={size} light={isLight} opacity={isGiven ? (isHovered ? 0.7 : 1) : 0.4} />
  return (
    <span className="flex items-center justify-center" style={{ width: size, height: size }}>
      <span className={cn('size-[2px] rounded-full opacity-30', isLight ? 'bg-white' : 'bg-gumboot')} />
    </span>
  )
}

/** Thumbnails that are selected are dark in the light theme; the active one is light in the dark theme. */
function useLook({ color, variant, isActive, isSelected }: RatingLozengeProps): { isLight: boolean; ground: string } {
  const isDarkTheme = useUiHost().useTheme() === 'dark'
  if (color) return { isLight: color !== 'Yellow', ground: grounds[color] }
  if (variant === 'dark') return { isLight: true, ground: 'bg-gumboot' }
  if (isActive) return { isLight: !isDarkTheme, ground: 'bg-gumboot dark:bg-cinderBlock' }
  if (isSelected) return { isLight: true, ground: 'bg-stealthBomber' }
  return { isLight: isDarkTheme, ground: 'bg-cinderBlock dark:bg-kahu' }
}
