import { useEffect, useState } from 'react'

/** True once a view has stood for a while: what comes and goes sooner need not be shown. */
export function useDelayedTrue(delay = 300): boolean {
  const [isOver, setOver] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it starts once
  useEffect(() => {
    const timer = setTimeout(setOver, delay, true)
    return () => clearTimeout(timer)
  }, [])
  return isOver
}
