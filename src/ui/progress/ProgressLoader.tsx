/*
 * Turns a quarter arc over a pale ring, with the attributes of `useBusyProps`, whose
 * `onAnimationStart` moves each start to time 0 so that equal periods stay in step.
 */
import { cn } from '../cn.ts'
import { useBusyProps } from './useBusyProps.ts'

export interface ProgressLoaderProps {
  size?: number
  slow?: boolean
  className?: string
}

/** A circular spinner. All spinners of the same speed show the same angle. */
export function ProgressLoader({ size = 12, slow = false, className }: ProgressLoaderProps) {
  // The stroke is in units of a view box 24 wide: 3 at size 12 is 1.5 pixels, and 2 at size 20 is
  // about 1.7, so small spinners do not get too thin a line.
  return (
    <span
      {...useBusyProps()}
      style={{ width: size, height: size }}
      className={cn('inline-block shrink-0 text-shadyLady', slow ? 'animate-spin-slow' : 'animate-spin', className)}
    >
      <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" strokeWidth={size < 20 ? 3 : 2} aria-hidden="true">
        <circle cx="12" cy="12" r="10" opacity="0.25" />
        <path d="M12 2a10 10 0 0 1 10 10" strokeLinecap="round" />
      </svg>
    </span>
  )
}
