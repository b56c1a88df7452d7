import { cn } from '../cn.ts'
import { keepInStep } from './useBusyProps.ts'

/** Stands for a value that is still being computed. All of them pulse together. */
export const PulsingEllipsis = ({ disabled, className }: { disabled?: boolean; className?: string }) => (
  <span className={cn('inline-flex items-center gap-[2px]', className)} aria-hidden="true">
    {[0, 0.18, 0.36].map(delay => (
      <span
        key={delay}
        onAnimationStart={keepInStep}
        className={cn(
          'size-[2px] scale-125 animate-pulse-ellipsis rounded-full',
          disabled ? 'bg-cinderBlock' : 'bg-robotFriend',
        )}
        style={{ animationDelay: `${delay}s` }}
      />
    ))}
  </span>
)
