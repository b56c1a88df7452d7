import type { Point, Size } from '../../../core/geometry.ts'

const SIDES = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'] as const
type Side = (typeof SIDES)[number]

/** Returns on which side of a frame around the origin a point is. A point inside the frame counts as above it. */
export function sideOfFrame({ x, y }: Point, { width, height }: Size): Side {
  const down = y < -height / 2 ? 'n' : y > height / 2 ? 's' : ''
  const across = x > width / 2 ? 'e' : x < -width / 2 ? 'w' : ''
  return ((down + across) as Side) || 'n'
}

/** Returns a cursor with an arrow that bends around the frame, because dragging there rotates the photograph. */
export const turningCursor = (place: Side): string => CURSORS[place]

const ARROW = 'M4 15a11 11 0 0 1 16 0M4 15v-4M4 15h4M20 15v-4M20 15h-4'
const CURSORS = Object.fromEntries(
  SIDES.map((place, eighth) => {
    const line = (colour: string, width: number) =>
      `<path d="${ARROW}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`
    const drawn = `<g transform="rotate(${eighth * 45} 12 12)">${line('black', 4)}${line('white', 2)}</g>`
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24">${drawn}</svg>`
    return [place, `url("data:image/svg+xml,${encodeURIComponent(picture)}") 12 12, grab`]
  }),
) as Record<Side, string>
