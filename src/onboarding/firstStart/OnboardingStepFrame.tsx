/*
 * Lays out a page as a centred column with an optional heading, and passes other attributes on to
 * the outer element.
 */
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'

/**
 * The `title` attribute of a `div` takes only a string, so it is removed before a title of any
 * React content is declared.
 */
interface OnboardingStepFrameProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode
}

export function OnboardingStepFrame({ title, className, children, ...props }: OnboardingStepFrameProps) {
  return (
    <div {...props} className={cn('flex flex-col items-center overflow-y-clip px-8 py-12 smh:py-6', className)}>
      {title && (
        <h1 className="mb-8 text-center font-light text-38 text-takahe smh:mb-4 smh:text-26 dark:text-arcticFox">
          {title}
        </h1>
      )}
      {children}
    </div>
  )
}
