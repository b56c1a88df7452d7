import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react'

/**
 * A hint that disappears by itself, after three seconds unless it sets another time. Its view defines the other fields.
 */
export interface SingleToast {
  duration?: number
}
interface SingleToastControls {
  showToast(toast: SingleToast): void
  /** Clears the hint on screen if it passes the test. */
  clearToast(isMeant?: (toast: never) => boolean): void
}

const SingleToastStateContext = createContext<SingleToast | null>(null)
const SingleToastContext = createContext<SingleToastControls>({ showToast() {}, clearToast() {} })

export const useSingleToastState = () => useContext(SingleToastStateContext)
export const useSingleToast = () => useContext(SingleToastContext)

/** Shows one hint at a time. A new one replaces the former at once. */
export function SingleToastProvider({ children }: { children: ReactNode }) {
  const [current, setCurrent] = useState<SingleToast | null>(null)
  const latest = useRef<SingleToast>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const controls = useMemo<SingleToastControls>(() => {
    function change(toast: SingleToast | null) {
      clearTimeout(timer.current)
      latest.current = toast
      setCurrent(toast)
      if (toast) timer.current = setTimeout(() => change(null), toast.duration ?? 3000)
    }
    return {
      showToast: change,
      clearToast(isMeant) {
        if (latest.current && (!isMeant || isMeant(latest.current as never))) change(null)
      },
    }
  }, [])
  useEffect(() => () => clearTimeout(timer.current), [])

  return (
    <SingleToastContext value={controls}>
      <SingleToastStateContext value={current}>{children}</SingleToastStateContext>
    </SingleToastContext>
  )
}
