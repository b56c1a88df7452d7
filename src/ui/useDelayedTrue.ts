import { useEffect, useState } from 'react'

/** Returns true once a view has been mounted for a while, so that short waits show nothing. */
export function useDelayedTrue(delay = 300): boolean {
  const [isOver, setOver] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it starts once
  useEffect(() => {
    const timer = setTimeout(setOver, delay, true)
    return () => clearTimeout(timer)
  }, [])
  return isOver
}
