/** The company's logo without its name. */
export function LogoMark({ size = 16, className }: { size?: number; className?: string }) {
  return (
    <svg viewBox="0 0 24 24" width={size} height={size} aria-hidden="true" className={className}>
      <LogoSquares />
    </svg>
  )
}

/**
 * Has no svg of its own, so the caller must supply one. The squares fill 24 by 24 units: 11, a gap
 * of 2, and 11 again.
 */
export function LogoSquares() {
  return (
    <>
      <g className="fill-piwakawaka">
        <rect width="11" height="11" rx="2.5" opacity=".55" />
        <rect x="13" width="11" height="11" rx="2.5" opacity=".8" />
        <rect y="13" width="11" height="11" rx="2.5" opacity=".8" />
      </g>
      <rect x="13" y="13" width="11" height="11" rx="2.5" className="fill-pukeko" />
    </>
  )
}
