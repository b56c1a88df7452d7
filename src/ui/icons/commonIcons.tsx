/*
 * Collects small icons that take the text colour. Those drawn here share a frame that is either
 * stroked or filled, two come from the icon library, and the long arrow has its own frame because
 * it turns.
 */
import { ArrowLeft, X } from 'lucide-react'
import type { ReactNode } from 'react'

/** Small pictures in the colour of the text around them. */

interface DrawingProps {
  width: number
  height: number
  children: ReactNode
  filled?: boolean
}

/**
 * A filled drawing gets no stroke at all. Otherwise the line width is 1 unless a child sets its
 * own, and children may also override the fill.
 */
function Drawing({ width, height, children, filled }: DrawingProps) {
  return (
    <svg
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      {...(filled
        ? { fill: 'currentColor' }
        : { fill: 'none', stroke: 'currentColor', strokeLinecap: 'round', strokeLinejoin: 'round' })}
      className="shrink-0"
      aria-hidden="true"
    >
      {children}
    </svg>
  )
}

/** The icon for a problem about which there is more to read. */
export const InfoIcon = () => (
  <Drawing width={14} height={14}>
    <circle cx="7" cy="7" r="6.25" />
    <path strokeWidth="1.5" d="M7 3.75v3.75M7 10h0" />
  </Drawing>
)

/**
 * The points touch the edges of the box, so a stroke would be cut off there; hence the filled
 * form.
 */
export const SparkleIcon = () => (
  <Drawing width={8} height={8} filled>
    <path d="M4 0c.3 2.4 1.6 3.7 4 4-2.4.3-3.7 1.6-4 4-.3-2.4-1.6-3.7-4-4 2.4-.3 3.7-1.6 4-4Z" />
  </Drawing>
)

/**
 * The frame of the picture is left open at the top right to make room for the box with the plus.
 */
export const ModifyStyleIcon = () => (
  <Drawing width={19} height={19}>
    <path d="M10.5 2.5h-8a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2v-8" />
    <path d="m1 15 4.5-5 3.5 4 2.5-2.5 4.5 4" />
    <path d="M12.5.5h6v6h-6zM15.5 2v3M14 3.5h3" />
  </Drawing>
)

/** A grid in which some squares are filled. */
export const GridIcon = () => (
  <Drawing width={19} height={19}>
    {[0, 7, 14].flatMap((y, row) =>
      [0, 7, 14].map((x, column) => (
        <rect
          key={`${x},${y}`}
          x={x + 0.5}
          y={y + 0.5}
          width="4"
          height="4"
          fill={(row + column) % 2 ? 'currentColor' : 'none'}
        />
      )),
    )}
  </Drawing>
)

export const BackArrowIcon = () => <ArrowLeft size={16} strokeWidth={1.5} aria-hidden="true" />

/**
 * The library scales the line with the icon, so at 13 px it is about 0.8 px wide.
 */
export const CloseIcon = ({ size = 13 }: { size?: number }) => <X size={size} strokeWidth={1.5} aria-hidden="true" />

/**
 * Clockwise degrees from an arrow that points right. The keys are also the accepted directions.
 */
const turns = { right: 0, down: 90, left: 180, up: 270 }

/** A long arrow. */
export function ArrowIcon({ direction = 'right', className }: { direction?: keyof typeof turns; className?: string }) {
  // The rotation does not change the layout: an arrow that points up or down still takes 21 by 7
  // px and reaches 7 px beyond that box above and below.
  return (
    <svg
      width="21"
      height="7"
      viewBox="0 0 21 7"
      fill="none"
      stroke="currentColor"
      className={className}
      style={{ transform: `rotate(${turns[direction]}deg)` }}
      aria-hidden="true"
    >
      <path d="M0 3.5h20M17 .5l3 3-3 3" />
    </svg>
  )
}
