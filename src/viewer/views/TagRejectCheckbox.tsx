import { Checkbox } from 'radix-ui'
import type { CSSProperties } from 'react'
import { cn } from '../../ui/cn.ts'
import { isRepeatedClick } from '../../ui/keys/press.ts'
import { Tooltip, type TooltipProps } from '../../ui/tooltips/Tooltip.tsx'

interface TagRejectCheckboxProps {
  iconStyle: 'tick' | 'cross'
  selected: boolean
  /** The name of the mark, the same whether the image has it or not. */
  label: string
  darkBackground?: boolean
  onThumbnail?: boolean
  /** Whether the image of the thumbnail is selected. */
  imageSelected?: boolean
  size?: 'small' | 'large'
  tooltipText?: string
  tooltipShortcut?: string
  tooltipOrientation?: TooltipProps['orientation']
  tooltipAlignment?: TooltipProps['alignment']
  tooltipArrowOffset?: number
  style?: CSSProperties
  testId?: string
  /** Without this, the box only shows the mark. */
  onChange?: (selected: boolean) => void
}

/** Shows whether an image is tagged or rejected. A click changes that, and does not reach the thumbnail below. */
export function TagRejectCheckbox(props: TagRejectCheckboxProps) {
  const { iconStyle, selected, label, size = 'small', style, testId, onChange } = props
  const className = cn(
    'flex shrink-0 items-center justify-center hover:transition-colors',
    size === 'large' ? 'size-4' : 'size-3',
    tagRejectCheckboxStyles(props),
  )
  const glyph = <Glyph iconStyle={iconStyle} size={size} />
  if (!onChange) return <span className={className}>{glyph}</span>
  return (
    <Tooltip
      text={props.tooltipText}
      shortcut={props.tooltipShortcut}
      orientation={props.tooltipOrientation}
      alignment={props.tooltipAlignment}
      arrowOffset={props.tooltipArrowOffset}
      hideOnClick
      style={style}
    >
      <Checkbox.Root
        checked={selected}
        aria-label={label}
        data-testid={testId}
        tabIndex={props.onThumbnail ? -1 : undefined}
        onPointerDown={event => event.stopPropagation()}
        onMouseDown={event => event.preventDefault()} // or the next Space would go to the box
        onClick={event => {
          event.stopPropagation()
          if (isRepeatedClick(event)) event.preventDefault()
        }}
        data-clicks-before-keys
        onCheckedChange={() => onChange(!selected)}
        className={className}
      >
        {glyph}
      </Checkbox.Root>
    </Tooltip>
  )
}

const marks = {
  tick: { selected: 'bg-tagged hover:bg-taggedHover', hover: 'hover:text-taggedHover dark:hover:text-taggedHover' },
  cross: {
    selected: 'bg-rejected hover:bg-parasectHover',
    hover: 'hover:text-parasectHover dark:hover:text-parasectHover',
  },
}

function tagRejectCheckboxStyles(props: TagRejectCheckboxProps): string {
  const { iconStyle, selected, darkBackground, onThumbnail, imageSelected } = props
  const mark = marks[iconStyle]
  if (selected) return `text-arcticFox ${mark.selected}`
  return cn(
    darkBackground ? 'bg-satansHeart text-gumboot' : 'bg-arcticFox dark:bg-satansHeart dark:text-robotFriend',
    // inconspicuous on thumbnails until the pointer is there
    !darkBackground && (onThumbnail ? 'text-cinderBlock group-hover:text-gumboot' : 'text-shadyLady'),
    darkBackground && onThumbnail && (imageSelected ? 'dark:bg-ballBearing' : 'dark:bg-kahu dark:text-tyranus'),
    mark.hover,
  )
}

const glyphs = {
  tick: { small: 'M.6 3.2 2.3 5 5.4 1.2', large: 'M.8 3.8 3 6 7.2.9' },
  cross: { small: 'M.8.8 5.2 5.2M5.2.8.8 5.2', large: 'M1 1 7 7M7 1 1 7' },
}
function Glyph({ iconStyle, size }: { iconStyle: keyof typeof glyphs; size: 'small' | 'large' }) {
  const isLarge = size === 'large'
  const height = isLarge ? (iconStyle === 'tick' ? 7 : 8) : 6
  return (
    <svg
      width={isLarge ? 8 : 7.2}
      height={isLarge ? height : 7.2}
      viewBox={`0 0 ${isLarge ? 8 : 6} ${height}`}
      fill="none"
      stroke="currentColor"
      strokeWidth={isLarge ? 1.5 : 1.1}
      aria-hidden="true"
    >
      <path d={glyphs[iconStyle][size]} />
    </svg>
  )
}
