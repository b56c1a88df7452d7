import type { ComponentProps } from 'react'
import { cn } from '../cn.ts'

interface AspectRatioBoxProps extends Omit<ComponentProps<'div'>, 'style'> {
  /** Width by height. */
  aspectRatio?: number
  /** In pixels; without it, as wide as there is room. */
  explicitWidth?: number
}

/** A box whose height follows its width. What it holds stands in its middle, and ends at its edges. */
export function AspectRatioBox({ aspectRatio = 1.5, explicitWidth, className, ...props }: AspectRatioBoxProps) {
  return (
    <div
      {...props}
      className={cn('relative flex shrink-0 items-center justify-center overflow-hidden', className)}
      style={{ width: explicitWidth ?? '100%', aspectRatio }}
    />
  )
}
