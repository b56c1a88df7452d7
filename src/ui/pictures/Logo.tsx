import { cn } from '../cn.ts'

/** The maker's mark over its name, in the colour of the text around it. */
export function Logo({
  width = 234,
  height = 146,
  className,
}: {
  width?: number
  height?: number
  className?: string
}) {
  return (
    <svg
      role="img"
      aria-label="Orvelle"
      viewBox="0 0 234 146"
      width={width}
      height={height}
      className={cn('select-none', className)}
    >
      <g transform="translate(85 4) scale(2.66)">
        <g className="fill-piwakawaka">
          <rect width="11" height="11" rx="2.5" opacity=".55" />
          <rect x="13" width="11" height="11" rx="2.5" opacity=".8" />
          <rect y="13" width="11" height="11" rx="2.5" opacity=".8" />
        </g>
        <rect x="13" y="13" width="11" height="11" rx="2.5" className="fill-pukeko" />
      </g>
      <text x="117" y="128" textAnchor="middle" fontSize="46" letterSpacing="-1" className="fill-current font-medium">
        Orvelle
      </text>
    </svg>
  )
}
