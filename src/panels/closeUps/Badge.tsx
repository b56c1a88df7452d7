import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import { contrastTextColour } from '../../ui/contrastTextColour.ts'

interface BadgeProps {
  /** The colour of the square; white by default. */
  color?: string
  indicator: ReactNode
  label: ReactNode
  isLabelLeft?: boolean
  testId?: string
}

/**
 * A square with an icon. Its label slides out while the pointer is over the close-up. Several squares join into one
 * column.
 */
export function Badge({ color = '#fff', indicator, label, isLabelLeft, testId }: BadgeProps) {
  return (
    <div data-testid={testId} className="relative flex h-6 w-6 text-11 first:rounded-t-sm last:rounded-b-sm">
      <span
        style={{ backgroundColor: color }}
        className={cn(
          'flex size-6 items-center justify-center rounded-[inherit] font-bold tabular-nums',
          isLabelLeft ? 'group-hover/tile:rounded-l-none' : 'group-hover/tile:rounded-r-none',
          contrastTextColour(color) === 'stealthBomber' ? 'text-stealthBomber' : 'text-arcticFox',
        )}
      >
        {indicator}
      </span>
      <span
        data-label
        className={cn(
          'pointer-events-none absolute inset-y-0 z-10 flex items-center whitespace-nowrap bg-stealthBomber px-2 font-medium text-arcticFox',
          'transition-[clip-path] delay-100 duration-100 motion-reduce:transition-none group-hover/tile:[clip-path:inset(0)]',
          isLabelLeft ? 'right-full [clip-path:inset(0_0_0_100%)]' : 'left-full [clip-path:inset(0_100%_0_0)]',
        )}
      >
        {label}
      </span>
    </div>
  )
}
