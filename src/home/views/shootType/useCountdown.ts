/*
 * Ties one countdown to the life of a component and exposes its progress as state. The view, the
 * window, the caller and a cancellation each hold it under their own name, so that one of them
 * ending its pause does not lift another's. The name used for cancelling is never released here.
 */
import { useEffect, useRef, useState } from 'react'
import { createCountdown } from '../../model/countdown.ts'

interface CountdownOptions {
  durationMs: number
  onTimeout: () => void
}

/** Counts down while the view and the window are visible. */
export function useCountdown({ durationMs, onTimeout }: CountdownOptions) {
  const [progress, setProgress] = useState(0)
  // The countdown is created once and would otherwise keep calling the onTimeout of the first
  // render. The effect without dependencies refreshes the ref after each render.
  const latest = useRef(onTimeout)
  useEffect(() => {
    latest.current = onTimeout
  })
  // The initializer runs for the first render, so a later change of durationMs has no effect.
  const [countdown] = useState(() =>
    createCountdown(durationMs, { onProgress: setProgress, onTimeout: () => latest.current() }),
  )
  useEffect(() => {
    // Also called once directly below, since visibilitychange reports changes but not the state at
    // the start.
    const look = () => (document.hidden ? countdown.hold('window') : countdown.release('window'))
    countdown.release('view')
    look()
    document.addEventListener('visibilitychange', look)
    return () => {
      document.removeEventListener('visibilitychange', look)
      countdown.hold('view')
    }
  }, [countdown])
  return {
    progress,
    pause: () => countdown.hold('caller'),
    resume: () => countdown.release('caller'),
    /** Stops it for good. */
    cancel: () => countdown.hold('cancelled'),
  }
}
