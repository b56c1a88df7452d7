import { useLayoutEffect, useRef } from 'react'
import { cn } from '../../ui/cn.ts'
import { stage } from '../pictures/stage.ts'

/** A place for the large picture. The one mounted last has it; when that goes, the former one has it again. */
export function StageCanvas({ className }: { className?: string }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => stage.attach(canvas.current!), [])
  return <canvas ref={canvas} data-testid="main-panel-image" className={cn('size-full', className)} />
}
