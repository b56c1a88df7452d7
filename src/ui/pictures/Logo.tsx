import { cn } from '../cn.ts'
import { LogoSquares } from './LogoMark.tsx'

/** The company's logo above its name, in the colour of the text around it. */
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
        <LogoSquares />
      </g>
      <text x="117" y="128" textAnchor="middle" fontSize="46" letterSpacing="-1" className="fill-current font-medium">
        Orvelle
      </text>
    </svg>
  )
}
