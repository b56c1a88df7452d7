import { cn } from '../cn.ts'

/** Fills with the colours of the brand. */
export function GradientProgressBar({ progress, className }: { progress: number; className?: string }) {
  return (
    <div className={cn('h-2 overflow-hidden bg-cinderBlock dark:bg-white/10', className)}>
      <div
        role="progressbar"
        aria-valuenow={Math.round(progress)}
        style={{ width: `${progress}%` }}
        className="h-full animate-pulse-brightness bg-linear-to-r from-gengar via-ekans to-pikachu transition-[width] duration-300"
      />
    </div>
  )
}
