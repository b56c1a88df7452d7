/*
 * Answers clicks with a toast. The handler takes the first enabled nudge, and drops it while its
 * cooldown runs or when the caller's callback says to ignore the click. The times of showing are
 * kept in a ref under the nudge's id, so they last across renders, and nudges without an id share
 * one cooldown.
 */
import { type MouseEvent, type ReactNode, useRef } from 'react'
import { StatusToast } from '../../ui/toasts/StatusToast.tsx'
import { toast } from '../../ui/toasts/toast.ts'

interface TutorialNudge {
  enabled: boolean
  message: ReactNode
  id?: string
  cooldownMs?: number
}
interface TutorialNudgesOptions {
  nudges: readonly TutorialNudge[]
  shouldIgnoreClick?: (clicked: Element, event: MouseEvent) => boolean
  defaultCooldownMs?: number
}

/** Shows hints now and then to photographers who click when they should use the keys. */
export function useTutorialNudges({ nudges, shouldIgnoreClick, defaultCooldownMs = 5000 }: TutorialNudgesOptions) {
  const shownAt = useRef(new Map<string, number>())
  return {
    onClickNudge(event: MouseEvent): void {
      const nudge = nudges.find(({ enabled }) => enabled)
      if (!nudge) return
      const { id = 'default-nudge', message, cooldownMs = defaultCooldownMs } = nudge
      // An id that was not shown yet counts as shown infinitely long ago, so its first click
      // passes. With a cooldown of 5000, a click 3000 ms after the last toast ends here and still
      // bubbles to the elements above.
      if (performance.now() - (shownAt.current.get(id) ?? Number.NEGATIVE_INFINITY) < cooldownMs) return
      if (shouldIgnoreClick?.(event.target as Element, event)) return
      event.stopPropagation()
      toast.custom(
        <StatusToast color="tieke">
          <span>{message}</span>
        </StatusToast>,
        { id },
      )
      shownAt.current.set(id, performance.now())
    },
  }
}
