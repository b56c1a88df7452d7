import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { persistedFlag } from '../core/persistedValue.ts'
import { isInHouseBuild } from '../core/platform.ts'
import { toast } from '../ui/toasts/toast.ts'

const MlDebugModeContext = createContext(false)
const isActive = persistedFlag('ml-debug-mode-active')

/** Whether views show what the models found. */
export const useMlDebugMode = () => useContext(MlDebugModeContext)

/** Lets in-house builds turn it on and off with Alt+D. */
export function MlDebugModeProvider({ children }: { children: ReactNode }) {
  const isPossible = isInHouseBuild()
  const [isOn, setOn] = useState(isPossible && isActive.get())
  useEffect(() => {
    if (!isPossible) return
    const toggle = ({ altKey, code, repeat }: KeyboardEvent) => {
      if (!altKey || repeat || code !== 'KeyD') return
      isActive.set(!isActive.get())
      setOn(isActive.get())
      toast.info(`ML debug mode ${isActive.get() ? 'on' : 'off'}`, { id: 'ml-debug-mode-toast' })
    }
    addEventListener('keydown', toggle)
    return () => removeEventListener('keydown', toggle)
  }, [isPossible])
  return <MlDebugModeContext value={isOn}>{children}</MlDebugModeContext>
}
