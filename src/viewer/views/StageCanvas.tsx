import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage } from '../../images/select.ts'
import { stage } from '../../pictures/stage.ts'
import { cn } from '../../ui/cn.ts'

/** A place for the large picture. The one mounted last has it; when that goes, the former one has it again. */
export function StageCanvas({ className }: { className?: string }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => stage.attach(canvas.current!), [])
  const name = useSelector((state: RootState) => selectActiveImage(state)?.filename)
  return (
    <canvas
      ref={canvas}
      role={name && 'img'}
      aria-label={name}
      data-testid="main-panel-image"
      className={cn('size-full', className)}
    />
  )
}
