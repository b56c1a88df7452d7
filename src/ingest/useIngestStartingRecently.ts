/*
 * Compares the time and route at which copying started with the present ones. The answer turns
 * false for good once the window ends or the route changes, until a start with another time
 * arrives.
 */
import { useEffect, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { selectRoute } from '../core/surroundings.ts'
import { selectIngestStartingSince } from '../projects/select.ts'

const WINDOW_MS = 60_000

/** Returns whether copying has just started, and the photographer has not opened another page since. */
export function useIngestStartingRecently(): boolean {
  const since = useSelector(selectIngestStartingSince)
  const route = useSelector(selectRoute)
  const [seen, setSeen] = useState<number | null>(null)
  const start = useRef({ since, route })
  // Done during rendering, so that a new start is compared with its own route at once.
  if (start.current.since !== since) start.current = { since, route }

  const hasLeft = start.current.route !== route
  useEffect(() => {
    if (since === null) return
    // Remembers the start as seen, so returning to the first page does not make it recent again.
    if (hasLeft) return setSeen(since)
    // Only the rest of the window is waited for: a start 20 seconds ago leaves 40 seconds. If the
    // window is already over, the delay is negative and the timer fires right away.
    const timer = setTimeout(() => setSeen(since), since + WINDOW_MS - Date.now())
    return () => clearTimeout(timer)
  }, [since, hasLeft])
  return since !== null && seen !== since && !hasLeft
}
