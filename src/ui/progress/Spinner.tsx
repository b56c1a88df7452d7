/*
 * Picks one of four loading signs by `variant` and passes on only the props which that one uses.
 * The circular and edit variants are drawn by `ProgressLoader`, so they announce loading and turn
 * in step with its other spinners. The other two are hidden from screen readers, and nothing here
 * aligns their animations.
 */
import { cn } from '../cn.ts'
import { ProgressLoader, type ProgressLoaderProps } from './ProgressLoader.tsx'

interface SpinnerProps extends ProgressLoaderProps {
  variant: 'loading' | 'circular' | 'ellipses' | 'edit'
  /**
   * Used by `loading` alone, in units of a view box that is 24 wide.
   */
  strokeWidth?: number
}

export function Spinner({ variant, size, slow, className, strokeWidth }: SpinnerProps) {
  if (variant === 'loading') return <LoadingSpinner className={className} strokeWidth={strokeWidth} />
  if (variant === 'circular') return <ProgressLoader size={size} slow={slow} className={className} />
  if (variant === 'ellipses') return <EllipsesSpinner className={className} />
  return <EditSpinner size={size} className={className} />
}

/**
 * The size comes from classes, so `size` and `slow` have no effect on this variant.
 */
export function LoadingSpinner({ className, strokeWidth = 4 }: { className?: string; strokeWidth?: number }) {
  return (
    <svg
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth}
      aria-hidden="true"
      className={cn('size-5 shrink-0 animate-spin', className)}
    >
      <circle cx="12" cy="12" r="10" opacity="0.25" />
      <path d="M2 12A10 10 0 0 1 12 2" opacity="0.75" />
    </svg>
  )
}

export function EllipsesSpinner({ className }: { className?: string }) {
  return (
    <span className={cn('inline-flex items-center gap-[2px]', className)} aria-hidden="true">
      {[0, 0.2, 0.4].map(delay => (
        <span
          key={delay}
          className="size-[3px] animate-pulse-ellipsis rounded-full bg-current"
          style={{ animationDelay: `${delay}s` }}
        />
      ))}
    </span>
  )
}

/**
 * The ring gets what 8 pixels of padding on each side leave: 41 − 16 = 25.
 */
export function EditSpinner({ size = 41, className }: { size?: number; className?: string }) {
  return (
    <span
      style={{ width: size, height: size }}
      className={cn('inline-flex items-center justify-center rounded-full bg-arcticFox p-2', className)}
    >
      <ProgressLoader size={size - 16} className="text-satansHeart" />
    </span>
  )
}
