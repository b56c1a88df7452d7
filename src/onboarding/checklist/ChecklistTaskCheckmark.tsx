/*
 * Draws a ring that fills with a tick once the task is complete. The completion state at mount
 * decides whether the tick springs in with an expanding ring behind it or simply stands there, and
 * the reduced motion preference replaces the movement with a fade.
 */
import { Check } from 'lucide-react'
import * as m from 'motion/react-m'
import { useRef } from 'react'
import { usePrefersReducedMotion } from '../../ui/usePrefersReducedMotion.ts'

/** A checkmark that is animated when a task is completed, but not for tasks that were completed before. */
export function ChecklistTaskCheckmark({ isComplete }: { isComplete: boolean }) {
  // The ref keeps the value from the first render, so a later change of the prop leaves it as it
  // was. A task that completes while this is mounted therefore still counts as new.
  const wasComplete = useRef(isComplete).current
  const isStill = usePrefersReducedMotion()
  const moves = !isStill && !wasComplete
  return (
    <span className="relative flex size-[18px] shrink-0 rounded-full border border-robotFriend">
      {isComplete && (
        <m.span
          initial={wasComplete ? false : isStill ? { opacity: 0 } : { scale: 0.3 }}
          animate={{ opacity: 1, scale: 1 }}
          transition={isStill ? { duration: 0.2 } : { type: 'spring', bounce: 0.4, duration: 0.5 }}
          className="absolute -inset-px flex items-center justify-center rounded-full bg-pukeko text-white"
        >
          <Check size={12} strokeWidth={3} aria-hidden />
        </m.span>
      )}
      {isComplete && moves && (
        <m.span
          initial={{ opacity: 0.6, scale: 1 }}
          animate={{ opacity: 0, scale: 2.2 }}
          transition={{ duration: 0.6, ease: 'easeOut' }}
          className="absolute -inset-px rounded-full border border-pukeko"
        />
      )}
    </span>
  )
}
