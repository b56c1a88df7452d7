/*
 * Translates orientation and alignment into absolute positions: the orientation picks the edge and
 * the alignment picks the place along it, from left to right for above and below, otherwise from
 * top to bottom.
 */
import type { CSSProperties } from 'react'

export type PopoverOrientation = 'above' | 'below' | 'left' | 'right'
export type PopoverAlignment = 'start' | 'center' | 'end'

/** Returns the position of the point from which a popover grows. */
export function promptOffsetStyle(
  orientation: PopoverOrientation,
  offset: number,
  alignment: PopoverAlignment,
): CSSProperties {
  const [start, end] = orientation === 'above' || orientation === 'below' ? ['left', 'right'] : ['top', 'bottom']
  const edge = { above: 'top', below: 'bottom', left: 'left', right: 'right' }[orientation]
  // With `above`, 10 and `start`, this gives `top: -10` and `left: 0`, a point 10 pixels over the
  // top left corner.
  return { [edge]: -offset, ...along(start!, end!, alignment) }
}

/** Returns the position of a popover's arrow: a box of 24 pixels, outside the edge that faces the anchor. */
export function promptArrowStyle(
  orientation: PopoverOrientation,
  alignment: PopoverAlignment,
  sideInset: number,
): CSSProperties {
  const { edge, turn } = {
    below: { edge: 'top', turn: 0 },
    above: { edge: 'bottom', turn: 180 },
    left: { edge: 'right', turn: 90 },
    right: { edge: 'left', turn: -90 },
  }[orientation]
  const [start, end] = orientation === 'above' || orientation === 'below' ? ['left', 'right'] : ['top', 'bottom']
  // `sideInset` reaches to the middle of the arrow, so half the arrow comes off: 20 leaves 8
  // pixels to the edge of its box.
  const inset = sideInset - arrowSize / 2
  return {
    width: arrowSize,
    height: arrowSize,
    [edge]: -arrowSize,
    transform: `rotate(${turn}deg)`,
    ...(alignment === 'center'
      ? { [start!]: `calc(50% - ${arrowSize / 2}px)` }
      : { [alignment === 'start' ? start! : end!]: inset }),
  }
}

const arrowSize = 24

/**
 * Only the point is centred here; the bubble centres itself on it by its flex classes.
 */
function along(start: string, end: string, alignment: PopoverAlignment): CSSProperties {
  if (alignment === 'center') return { [start]: '50%' }
  return { [alignment === 'start' ? start : end]: 0 }
}
