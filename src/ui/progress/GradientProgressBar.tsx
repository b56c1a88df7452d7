/*
 * Draws the bar as an inner box whose width is the percentage, and gives screen readers the
 * rounded value: 33.4 is reported as 33 but drawn at 33.4%, and whatever exceeds 100 is clipped by
 * `overflow-hidden`.
 */
import { cn } from '../cn.ts'

interface GradientProgressBarProps {
  /** From 0 to 100. */
  progress: number
  label: string
  className?: string
}

/** A progress bar in the colours of the brand. */
export function GradientProgressBar({ progress, label, className }: GradientProgressBarProps) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(progress)}
      className={cn('h-2 overflow-hidden bg-cinderBlock dark:bg-white/10', className)}
    >
      <div
        style={{ width: `${progress}%` }}
        className="h-full animate-pulse-brightness bg-linear-to-r from-gengar via-ekans to-pikachu transition-[width] duration-300"
      />
    </div>
  )
}
