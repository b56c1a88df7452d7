/*
 * Compares the clock with the target every second and returns the difference as text.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { log } from '../../core/log.ts'
import { formatCountdown } from './formatCountdown.ts'

/**
 * Returns the remaining time as a text. It follows the clock, so time asleep counts too. At the end, it calls
 * `onCompletion` once.
 */
export function useUpdateCountdown(target: number, onCompletion: () => void): string {
  // Measured once at mounting. If it is 0 or less, the countdown completes without starting an
  // interval.
  const [seconds] = useState(() => Math.round((target - Date.now()) / 1000))
  const [remaining, setRemaining] = useState(seconds)
  const hasFired = useRef(false)
  const complete = useEffectEvent(() => {
    // The effect can run again, for example with a new target, but completion must not happen
    // twice.
    if (hasFired.current) return log.info('[Update] countdown complete suppressed - onCompletion already fired')
    hasFired.current = true
    log.info('[Update] countdown reached zero - firing auto-install (onCompletion)')
    onCompletion()
  })
  useEffect(() => {
    if (seconds <= 0) {
      log.info('[Update] countdown mounted at/past zero - completing immediately', { secondsRemaining: seconds })
      return complete()
    }
    const ticking = setInterval(() => {
      const diff = target - Date.now()
      setRemaining(Math.floor(diff / 1000))
      // With less than a second left, the text already shows zero: 999 ms rounds down to 0. So the
      // countdown ends here.
      if (diff >= 1000) return
      clearInterval(ticking)
      log.info('[Update] countdown tick hit zero', { diff })
      complete()
    }, 1000)
    return () => clearInterval(ticking)
  }, [seconds, target])
  return formatCountdown(remaining)
}
