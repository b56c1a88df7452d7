/*
 * Draws a bordered row for a label and a button, with an optional error below it. The parts hang
 * on `PanelBox` itself, and callers place them as its children.
 */
import type { ComponentProps, ReactNode } from 'react'
import { Button } from '../buttons/Button.tsx'
import { cn } from '../cn.ts'
import { FieldError } from './FieldError.tsx'

interface PanelBoxProps {
  children: ReactNode
  className?: string
  inactive?: boolean
  /**
   * Its border classes come after those of `inactive`, so a row that is both keeps the error's
   * border.
   */
  error?: ReactNode
}

/** A bordered row with a label at one end and a button at the other. */
export function PanelBox({ children, className, inactive, error }: PanelBoxProps) {
  return (
    <div className={className}>
      <div
        className={cn(
          'flex items-center justify-between rounded-3 border border-cinderBlock p-1 dark:border-white/10',
          inactive && 'border-caspar bg-caspar dark:bg-white/5',
          error && 'border-voltorb dark:border-voltorb',
        )}
      >
        {children}
      </div>
      {error && <FieldError>{error}</FieldError>}
    </div>
  )
}

PanelBox.Label = ({ children }: { children: ReactNode }) => (
  <span className="px-2 text-14 text-gumboot dark:text-arcticFox">{children}</span>
)

// The other props follow the defaults, so a caller can replace `variant`, while `className` is
// merged with the rounded corner.
PanelBox.Button = ({ className, ...props }: ComponentProps<typeof Button>) => (
  <Button variant="secondary" compact disableTransition className={cn('rounded-3', className)} {...props} />
)
