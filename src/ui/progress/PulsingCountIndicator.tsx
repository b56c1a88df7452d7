import { useEffect, useEffectEvent, useState } from 'react'
import { cn } from '../cn.ts'
import { PulsingEllipsis } from './PulsingEllipsis.tsx'

const TURN_MS = 3000

interface PulsingCountIndicatorProps {
  /** Without a number, only the ellipsis is shown. */
  count?: number
  disabled?: boolean
  /** Replaces the usual position, below the middle of the parent. */
  className?: string
}

/** A number that is still growing. It takes turns with an ellipsis. */
export function PulsingCountIndicator({ count, disabled, className }: PulsingCountIndicatorProps) {
  const [shown, setShown] = useState({ count, isEllipsis: true })
  const turn = useEffectEvent(() => setShown(({ isEllipsis }) => ({ count, isEllipsis: !isEllipsis })))
  useEffect(() => {
    const timer = setInterval(() => turn(), TURN_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <span
      className={cn(
        className ?? 'absolute bottom-2 left-1/2 flex size-0 items-center justify-center',
        'text-9 tabular-nums',
        disabled ? 'text-cinderBlock' : 'text-shadyLady dark:text-tyranus',
      )}
    >
      {shown.isEllipsis || shown.count === undefined ? <PulsingEllipsis disabled={disabled} /> : shown.count}
    </span>
  )
}
