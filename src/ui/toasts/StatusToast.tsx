/*
 * Draws a coloured box that is a polite live region, so that screen readers can announce it
 * without interrupting, and labels it with its own content.
 */
import { type ReactNode, useId } from 'react'
import { cn } from '../cn.ts'

const statusToastColours = { takahe: 'bg-takahe text-caspar', tieke: 'bg-tieke text-caspar' }

interface StatusToastProps {
  color?: keyof typeof statusToastColours
  className?: string
  children: ReactNode
}

/** The content of a custom toast, in the style of the guidance. */
export function StatusToast({ color = 'takahe', className, children }: StatusToastProps) {
  // A generated id keeps the label reference unique when several of these toasts are mounted.
  const id = useId()
  return (
    <div
      role="status"
      aria-live="polite"
      aria-labelledby={id}
      className={cn('rounded-sm px-4 py-3 font-medium text-14 shadow-tooltip', statusToastColours[color], className)}
    >
      <div id={id} className="flex items-center gap-2">
        {children}
      </div>
    </div>
  )
}
