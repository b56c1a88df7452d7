import type { ButtonHTMLAttributes } from 'react'
import { cn } from '../cn.ts'

/** A link inside a sentence or a toast. */
export function LinkButton({ className, ...props }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return (
    <button
      type="button"
      className={cn('cursor-pointer underline transition-color hover:text-cinderBlock', className)}
      {...props}
    />
  )
}
