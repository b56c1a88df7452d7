import { useEffect, useRef } from 'react'

/** Runs the callback once for each mount, however often effects run. */
export function useRunOnce(callback: () => void): void {
  const ran = useRef(false)
  useEffect(() => {
    if (ran.current) return
    ran.current = true
    callback()
  })
}
