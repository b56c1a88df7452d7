/*
 * Draws a magnifying glass in the surrounding text's colour, 20 by 21 pixels without a `size`, and
 * hides it from screen readers.
 */
import { memo } from 'react'

export const SearchIcon = memo(function SearchIcon({ size }: { size?: number }) {
  return (
    <svg
      width={size ?? 20}
      height={size ?? 21}
      viewBox="0 0 20 21"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      aria-hidden="true"
    >
      <circle cx="8.5" cy="8.5" r="7" />
      <path d="m13.8 14 5 5.5" />
    </svg>
  )
})
