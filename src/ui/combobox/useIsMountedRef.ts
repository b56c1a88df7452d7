import { useEffect, useRef } from 'react'

/** For work that ends after its view has gone. */
export function useIsMountedRef() {
  const isMounted = useRef(true)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])
  return isMounted
}
