/*
 * Draws a single star with the path that `StarRow` uses, around the middle 4 of a view box that is
 * 8 wide.
 */
import { starPath } from './StarRow.tsx'

interface StarIconProps {
  /** For dark backgrounds. */
  light?: boolean
  opacity?: number
  size?: number
}

export function StarIcon({ light, opacity = 1, size = 8 }: StarIconProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 8 8"
      opacity={opacity}
      className={light ? 'fill-white' : 'fill-gumboot'}
      aria-hidden="true"
    >
      <path d={starPath(4)} />
    </svg>
  )
}
