/*
 * Shows an error message that screen readers announce through its alert role; passing null as
 * `icon` removes the standard icon, while undefined keeps it.
 */
import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { ErrorCircleIcon } from '../icons/ErrorCircleIcon.tsx'

interface FieldErrorProps {
  children: ReactNode
  className?: string
  icon?: ReactNode
}

export function FieldError({ children, className, icon = <ErrorCircleIcon /> }: FieldErrorProps) {
  return (
    <div role="alert" className={cn('flex items-center gap-1 py-2 text-10 text-voltorb', className)}>
      {icon}
      {children}
    </div>
  )
}
