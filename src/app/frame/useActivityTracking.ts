/*
 * Turns key presses, clicks and mouse movement into 'active' and 'inactive' messages. After the
 * first report, a message goes out only when the state changes, so a stream of `mousemove` events
 * just restarts the five-minute timer (300,000 ms).
 */
import { useEffect } from 'react'

const ACTIVITY_TIMEOUT_MS = 300_000
const signs = ['keydown', 'click', 'mousemove'] as const

/** Tells the main process whether the photographer is using the application. Updates wait until they are not. */
export function useActivityTracking(): void {
  useEffect(() => {
    let appState: 'active' | 'inactive' = 'active'
    let timer: ReturnType<typeof setTimeout>
    const report = (state: typeof appState) => {
      appState = state
      tessaryApi.messages.send('set-app-active-state', { appState })
    }
    const notice = () => {
      if (appState !== 'active') report('active')
      clearTimeout(timer)
      timer = setTimeout(() => report('inactive'), ACTIVITY_TIMEOUT_MS)
    }
    // Sent directly, because `appState` already starts as 'active' and `notice` would therefore
    // report nothing. The call to `notice` then starts the first countdown.
    report('active')
    notice()
    for (const sign of signs) addEventListener(sign, notice)
    return () => {
      clearTimeout(timer)
      for (const sign of signs) removeEventListener(sign, notice)
    }
  }, [])
}
