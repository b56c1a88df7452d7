interface StarIconProps {
  /** For dark grounds. */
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
      <path d="M4 .2 5.18 2.6l2.64.38-1.91 1.86.45 2.63L4 6.23 1.64 7.47l.45-2.63L.18 2.98l2.64-.38z" />
    </svg>
  )
}
