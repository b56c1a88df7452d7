import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn.ts'

interface EmptyViewProps extends ComponentProps<'div'> {
  picture?: ReactNode
  /** Describes the picture in words. */
  pictureLabel?: string
  heading: ReactNode
  /** The buttons that lead on. */
  actions?: ReactNode
}

/** Replaces a view that cannot be shown now, and says why. */
export function EmptyView({ picture, pictureLabel, heading, actions, className, children, ...props }: EmptyViewProps) {
  return (
    <div {...props} className={cn('flex flex-col items-center justify-center gap-6 px-8 text-center', className)}>
      {picture && (
        <span role="img" aria-label={pictureLabel}>
          {picture}
        </span>
      )}
      <h1 className="font-semibold text-22">{heading}</h1>
      {children && <div className="flex max-w-[34rem] flex-col gap-2 text-14">{children}</div>}
      {actions && <div className="flex flex-wrap justify-center gap-4">{actions}</div>}
    </div>
  )
}
