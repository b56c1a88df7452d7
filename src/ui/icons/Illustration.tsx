import type { ReactNode } from 'react'
import { cn } from '../cn.ts'

interface IllustrationProps {
  width: number
  height: number
  /** The view box of a drawing that is scaled. */
  viewBox?: string
  /** Blends the drawing with the background. */
  multiplied?: boolean
  children: ReactNode
}

/** A line drawing with lines of 1.5 px and round ends. */
export function Illustration({ width, height, viewBox, multiplied, children }: IllustrationProps) {
  return (
    <svg
      width={width}
      height={height}
      viewBox={viewBox ?? `0 0 ${width} ${height}`}
      fill="none"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('shrink-0', multiplied && 'mix-blend-multiply dark:mix-blend-screen dark:invert')}
      aria-hidden="true"
    >
      {children}
    </svg>
  )
}
