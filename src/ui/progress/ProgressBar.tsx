/*
 * Wraps the native `progress` element, which brings its own role and value for screen readers; the
 * name has to come from one of the two `aria` props.
 */
import { cn } from '../cn.ts'

interface ProgressBarProps {
  /** From 0 to 100. */
  value: number
  className?: string
  'aria-label'?: string
  'aria-labelledby'?: string
}

export function ProgressBar({ value, className, ...named }: ProgressBarProps) {
  return (
    <progress
      {...named}
      value={value}
      max={100}
      className={cn(
        'h-1 w-full appearance-none overflow-hidden rounded-full',
        'progress-bar:bg-cinderBlock progress-value:bg-pukeko',
        'dark:progress-bar:bg-white/10',
        className,
      )}
    />
  )
}
