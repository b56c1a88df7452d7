import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'

interface PromptTextProps {
  children: ReactNode
  className?: string
  snug?: boolean
  theme?: string
}

export function PromptText({ children, className, snug, theme = 'tui' }: PromptTextProps) {
  return (
    <p
      className={cn(
        'font-semibold',
        snug ? 'leading-[1.6]' : 'leading-[1.8]',
        theme === 'tui' && 'text-cinderBlock',
        className,
      )}
    >
      {children}
    </p>
  )
}
