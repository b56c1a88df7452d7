import type { Point, Size } from '../../../core/geometry.ts'

const PLACES = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'] as const
type Place = (typeof PLACES)[number]

/** Returns on which side of a frame around the origin a point is. A point inside the frame counts as above it. */
export function placeAround({ x, y }: Point, { width, height }: Size): Place {
  const down = y < -height / 2 ? 'n' : y > height / 2 ? 's' : ''
  const across = x > width / 2 ? 'e' : x < -width / 2 ? 'w' : ''
  return ((down + across) as Place) || 'n'
}

/** Returns a cursor with an arrow that bends around the frame, because dragging there rotates the photograph. */
export const turningCursor = (place: Place): string => CURSORS[place]

const ARROW = 'M4 15a11 11 0 0 1 16 0M4 15v-4M4 15h4M20 15v-4M20 15h-4'
const CURSORS = Object.fromEntries(
  PLACES.map((place, eighth) => {
    const line = (colour: string, width: number) =>
      `<path d="${ARROW}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`
    const drawn = `<g transform="rotate(${eighth * 45} 12 12)">${line('black', 4)}${line('white', 2)}</g>`
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24">${drawn}</svg>`
    return [place, `url("data:image/svg+xml,${encodeURIComponent(picture)}") 12 12, grab`]
  }),
) as Record<Place, string>
