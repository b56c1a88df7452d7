import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { cn } from '../../ui/cn.ts'
import { PulsingEllipsis } from '../../ui/progress/PulsingEllipsis.tsx'

interface BlinkingStatusValueProps {
  /** The value, or nothing if it is still unknown. */
  children: ReactNode
  /** Whether the value is final. Once true, it stays true. */
  isFinished: boolean
}

/** Shows a value that may still change: it alternates with an ellipsis of the same width. */
export function BlinkingStatusValue({ children, isFinished }: BlinkingStatusValueProps) {
  const [isSettled, setSettled] = useState(isFinished)
  if (isFinished && !isSettled) setSettled(true)
  if (!children) return <PulsingEllipsis className="gap-[3px]" />
  if (isSettled) return <span className="whitespace-nowrap">{children}</span>
  return <UnsettledValue>{children}</UnsettledValue>
}

function UnsettledValue({ children }: { children: ReactNode }) {
  const isEllipsis = useSyncExternalStore(blinkClock.subscribe, blinkClock.getSnapshot)
  return (
    <span className="relative flex justify-center">
      <span className={cn('whitespace-nowrap', isEllipsis && 'opacity-0')}>{children}</span>
      {isEllipsis && <PulsingEllipsis className="absolute inset-y-0 gap-[3px]" />}
    </span>
  )
}

const TURN_MS = 3000

/** One clock for all values, so that they blink together. It stops when none are shown. */
export const blinkClock = {
  listeners: new Set<() => void>(),
  isOn: false,
  timer: undefined as ReturnType<typeof setInterval> | undefined,

  getSnapshot: () => blinkClock.isOn,
  subscribe(listener: () => void): () => void {
    blinkClock.listeners.add(listener)
    blinkClock.timer ??= setInterval(() => {
      blinkClock.isOn = !blinkClock.isOn
      for (const tell of blinkClock.listeners) tell()
    }, TURN_MS)
    return () => {
      blinkClock.listeners.delete(listener)
      if (blinkClock.listeners.size) return
      clearInterval(blinkClock.timer)
      Object.assign(blinkClock, { timer: undefined, isOn: false })
    }
  },
}
