/*
 * Renders a tooltip into a portal and lets Floating UI place it beside its host. Orientation and
 * alignment give the wished placement, which the middleware may flip, shift or narrow to fit the
 * window; the arrow follows the side that results. The bubble starts transparent and fades in
 * after a delay once it has a position. It never hides itself: Escape or the wheel calls onHide,
 * and the parent has to unmount it.
 */
import {
  arrow,
  autoUpdate,
  flip,
  offset,
  type Placement,
  type Side,
  shift,
  size,
  useFloating,
} from '@floating-ui/react'
import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { createPortal } from 'react-dom'
import { cn } from '../cn.ts'
import { ShortcutTooltipContent } from '../keys/ShortcutTooltipContent.tsx'
import { useDocumentKey } from '../keys/useDocumentKey.ts'
import { usePortalHost } from '../portalHost.ts'
import { ThemeRoot } from '../ThemeRoot.tsx'

export type Orientation = 'above' | 'below' | 'left' | 'right'
/** For a tooltip above or below: whether it starts, is centred or ends at the middle of its host. */
export type Alignment = 'left' | 'center' | 'right'

export interface BubbleProps {
  hostElement: Element
  orientation: Orientation
  alignment: Alignment
  text: ReactNode
  shortcut?: string
  /** The distance from the host, minus 5 px. */
  arrowOffset?: number
  /** The distance of the arrow from the aligned edge. */
  arrowInset?: number
  /**
   * Pixels along the host's side: to the right for a bubble above or below, downwards for one at
   * the left or right.
   */
  transverseOffset?: number
  transitionDelayClass?: string
  contentContainerClassName?: string
  hideOnWheel?: boolean
  /**
   * Called when a transition of the bubble itself ends; those of elements inside it are ignored.
   */
  onVisible?: () => void
  onHide: () => void
}

const windowEdge = 8
const sides = { above: 'top', below: 'bottom', left: 'left', right: 'right' } as const
export const tooltipOppositeSide = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const

export function TooltipBubble({
  hostElement,
  orientation,
  alignment,
  text,
  shortcut,
  arrowOffset = 3,
  arrowInset = 14,
  transverseOffset = 0,
  transitionDelayClass = 'delay-350',
  contentContainerClassName,
  hideOnWheel,
  onVisible,
  onHide,
}: BubbleProps) {
  const portalHost = usePortalHost()
  const arrowElement = useRef<HTMLDivElement>(null)
  // The order matters: flip and shift have to reckon with the gap from offset, and arrow needs the
  // final position. By default the gap is 3 + 5 = 8 px, and the arrow keeps min(8, max(0, 14 - 5))
  // = 8 px from the corners.
  const { refs, floatingStyles, isPositioned, middlewareData, placement } = useFloating({
    open: true,
    strategy: 'fixed',
    placement: tooltipPlacement(orientation, alignment),
    whileElementsMounted: autoUpdate,
    middleware: [
      offset({ mainAxis: arrowOffset + 5, alignmentAxis: -arrowInset }),
      flip({ padding: windowEdge }),
      shift({ padding: windowEdge }),
      size({
        padding: windowEdge,
        apply({ availableWidth, elements }) {
          elements.floating.style.maxWidth = `${availableWidth}px`
        },
      }),
      arrow({ element: arrowElement, padding: Math.min(8, Math.max(0, arrowInset - 5)) }),
    ],
  })

  // The reference is a computed area instead of the host itself. contextElement still names the
  // real host, so that autoUpdate can follow its scrolling ancestors.
  useEffect(() => {
    refs.setPositionReference({
      contextElement: hostElement,
      getBoundingClientRect: () => referenceRect(hostElement, orientation, transverseOffset),
    })
  }, [refs, hostElement, orientation, transverseOffset])

  useDocumentKey('Escape', onHide)
  useWheel(onHide, hideOnWheel)

  if (!portalHost) return null
  // Taken from the resulting placement, not the wished one, so the arrow is right after a flip:
  // "top-start" gives "top".
  const side = placement.split('-')[0] as Side
  return createPortal(
    <ThemeRoot>
      <div
        ref={refs.setFloating}
        role="tooltip"
        style={floatingStyles}
        onTransitionEnd={event => event.target === event.currentTarget && onVisible?.()}
        className={cn(
          'pointer-events-none z-[1003] w-max rounded-sm bg-tui px-2.5 py-2 font-bold text-14 text-ballBearing shadow-tooltip',
          'opacity-0 transition-opacity duration-100 ease-out dark:bg-takahe',
          isPositioned && ['opacity-100', transitionDelayClass],
          contentContainerClassName,
        )}
      >
        {text}
        {shortcut && <ShortcutTooltipContent shortcut={shortcut} />}
        <div
          ref={arrowElement}
          className="absolute size-0 border-5 border-transparent text-tui dark:text-takahe"
          style={arrowStyle(side, middlewareData.arrow)}
        />
      </div>
    </ThemeRoot>,
    portalHost,
  )
}

function tooltipPlacement(orientation: Orientation, alignment: Alignment): Placement {
  const side = sides[orientation]
  // Alignment counts only above and below: "below" with "left" gives "bottom-start", while "right"
  // ignores it.
  if (alignment === 'center' || side === 'left' || side === 'right') return side
  return `${side}-${alignment === 'left' ? 'start' : 'end'}`
}

/**
 * Returns the area that the tooltip is aligned with. Above and below, that is the middle line of its host, not its
 * edges.
 */
function referenceRect(host: Element, orientation: Orientation, shifted: number): DOMRect {
  // A host at left 100 with width 40 gives a line of no width at 120. With "left" and an
  // arrowInset of 14, the bubble starts at 106 and its arrow can point at the middle.
  const { left, top, width, height } = host.getBoundingClientRect()
  return orientation === 'left' || orientation === 'right'
    ? new DOMRect(left, top + shifted, width, height)
    : new DOMRect(left + width / 2 + shifted, top, 0, height)
}

/**
 * The arrow is an empty box with 5 px borders, only one of them coloured, which makes a triangle.
 * It measures 10 px, so -10 puts it just outside the bubble: for "top" that is bottom: -10 with
 * borderTopColor.
 */
function arrowStyle(side: Side, position?: { x?: number; y?: number }): CSSProperties {
  return {
    left: position?.x,
    top: position?.y,
    [tooltipOppositeSide[side]]: -10,
    [`border${side[0]!.toUpperCase()}${side.slice(1)}Color`]: 'currentColor',
  }
}

function useWheel(onWheel: () => void, enabled = false): void {
  // Calls the latest onWheel without subscribing again when the parent passes a new function.
  const turn = useEffectEvent(onWheel)
  useEffect(() => {
    if (!enabled) return
    const listener = () => turn()
    // Capturing on the window notices the wheel even if an element further down stops the event.
    // The removal has to name capture too, or the listener would stay.
    window.addEventListener('wheel', listener, { capture: true, passive: true })
    return () => window.removeEventListener('wheel', listener, true)
  }, [enabled])
}
