/*
 * Draws navigation icons that show their state by being filled or hollow. Both go through one
 * frame, whose stroke is the current text colour, so the button around an icon decides its colour.
 */
import type { ReactNode } from 'react'

interface NavIconProps {
  active: boolean
}

/**
 * The round line caps matter to the children: a zero-length segment such as "h0" shows as a dot
 * only because of them.
 */
function NavIcon({ children }: { children: ReactNode }) {
  return (
    <svg
      width="22"
      height="18"
      viewBox="0 0 22 18"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.3"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {children}
    </svg>
  )
}

/** A camera. */
export function ProjectsNavIcon({ active }: NavIconProps) {
  // When active, the body is filled with the colour of its lines, so the lens ring switches to the
  // background's colours to stay visible.
  return (
    <NavIcon>
      <path
        d="M2.7 4.2h4l1.5-2.6h5.6l1.5 2.6h4a1.6 1.6 0 0 1 1.6 1.6v9.6a1.6 1.6 0 0 1-1.6 1.6H2.7a1.6 1.6 0 0 1-1.6-1.6V5.8a1.6 1.6 0 0 1 1.6-1.6Z"
        fill={active ? 'currentColor' : 'none'}
      />
      <circle cx="11" cy="10.3" r="3.6" className={active ? 'stroke-arcticFox dark:stroke-kahu' : undefined} />
    </NavIcon>
  )
}

/** A sparkle among small dots. */
export function StylesNavIcon({ active }: NavIconProps) {
  const fill = active ? 'currentColor' : 'none'
  return (
    <NavIcon>
      <path
        d="M11 2.2c.7 4.3 2.5 6.1 6.8 6.8-4.3.7-6.1 2.5-6.8 6.8-.7-4.3-2.5-6.1-6.8-6.8 4.3-.7 6.1-2.5 6.8-6.8Z"
        fill={fill}
      />
      <circle cx="17.8" cy="3.4" r="1.5" fill={fill} />
      <circle cx="4.2" cy="14.6" r="1.5" fill={fill} />
      <path d="M4.2 3.6h0M17.8 14.4h0M1.4 7h0M20.6 11h0" />
    </NavIcon>
  )
}
