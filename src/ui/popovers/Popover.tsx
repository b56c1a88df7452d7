/*
 * Places a bubble at a point without measuring it: a flex box of no size stands at the position in
 * `style`, and its alignment classes decide to which sides the bubble overflows. `AnchoredPopover`
 * first works out that position from the orientation, the offset and the alignment, then hands
 * everything to `Popover`. `show` mounts and unmounts the box, and `AnimatePresence` keeps it
 * until the exit animation has ended.
 */
import { AnimatePresence, type MotionProps } from 'motion/react'
import * as m from 'motion/react-m'
import type { CSSProperties, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { PromptArrow } from './PromptArrow.tsx'
import { type PopoverAlignment, type PopoverOrientation, promptOffsetStyle } from './placement.ts'

export interface PopoverProps {
  show: boolean
  /** The side of the anchor on which the popover stands. */
  orientation: PopoverOrientation
  alignment?: PopoverAlignment
  arrowSideInset?: number
  noArrow?: boolean
  theme?: string
  label?: string
  /**
   * A `zIndex` inside `style` wins over this one.
   */
  zIndex?: number
  /** The position of the anchor, a point in the view around it. */
  style?: CSSProperties
  testId?: string
  onMouseEnter?: () => void
  onMouseLeave?: () => void
  children?: ReactNode
}

const popoverLayer = 100
const grow: MotionProps = {
  initial: { opacity: 0.2, y: 18, scale: 0.6 },
  animate: { opacity: 1, y: 0, scale: 1, transition: { type: 'spring', stiffness: 120, mass: 0.8, duration: 0.15 } },
  exit: { opacity: 0, scale: 0.9, transition: { duration: 0.1 } },
}
/**
 * Puts the near edge of the bubble on the point: with `above`, `items-end` places the bottom edge
 * there, so the bubble reaches upwards.
 */
const sides: Record<PopoverOrientation, string> = {
  above: 'items-end',
  below: 'items-start',
  left: 'justify-end',
  right: 'justify-start',
}
/**
 * Alignment runs across for popovers above and below, and upright for those at the left and right,
 * so each value needs a class for both axes.
 */
const places: Record<PopoverAlignment, { across: string; upright: string }> = {
  start: { across: 'justify-start', upright: 'items-start' },
  center: { across: 'justify-center', upright: 'items-center' },
  end: { across: 'justify-end', upright: 'items-end' },
}

/** A bubble that grows out of a point. */
export function Popover({
  show,
  orientation,
  alignment = 'center',
  arrowSideInset,
  noArrow,
  theme = 'tui',
  label,
  zIndex = popoverLayer,
  style,
  testId,
  onMouseEnter,
  onMouseLeave,
  children,
}: PopoverProps) {
  const isUpright = orientation === 'left' || orientation === 'right'
  return (
    <AnimatePresence>
      {show && (
        <div
          className={cn(
            'absolute flex size-0',
            sides[orientation],
            places[alignment][isUpright ? 'upright' : 'across'],
          )}
          style={{ zIndex, ...style }}
        >
          <m.div
            {...grow}
            role="dialog"
            aria-label={label}
            data-testid={testId}
            className={cn(
              'relative w-max shrink-0 rounded-md p-4 text-14 text-cinderBlock shadow-modal',
              theme === 'tui' && 'bg-tui dark:bg-takahe',
            )}
            onClick={event => event.stopPropagation()}
            onMouseEnter={onMouseEnter}
            onMouseLeave={onMouseLeave}
          >
            {!noArrow && (
              <PromptArrow orientation={orientation} alignment={alignment} sideInset={arrowSideInset} theme={theme} />
            )}
            {children}
          </m.div>
        </div>
      )}
    </AnimatePresence>
  )
}

/** A popover at a distance from the edge of the view around it. */
export function AnchoredPopover({ offset = 0, ...props }: PopoverProps & { offset?: number }) {
  // The spread comes last, so a `style` among the props replaces the calculated position as a
  // whole.
  return <Popover style={promptOffsetStyle(props.orientation, offset, props.alignment ?? 'center')} {...props} />
}
