import type { ComponentProps } from 'react'
import { cn } from '../cn.ts'

interface AspectRatioBoxProps extends Omit<ComponentProps<'div'>, 'style'> {
  /** Width divided by height. */
  aspectRatio?: number
  /** The width in pixels. Without it, the box is as wide as its container. */
  explicitWidth?: number
}

/** A box whose height follows its width. Its content is centred, and cut off at its edges. */
export function AspectRatioBox({ aspectRatio = 1.5, explicitWidth, className, ...props }: AspectRatioBoxProps) {
  return (
    <div
      {...props}
      className={cn('relative flex shrink-0 items-center justify-center overflow-hidden', className)}
      style={{ width: explicitWidth ?? '100%', aspectRatio }}
    />
  )
}
