import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage } from '../../images/select.ts'
import { stage } from '../../pictures/stage.ts'

/** A place for the large picture. The one mounted last has it; when that goes, the former one has it again. */
export function StageCanvas({ className }: { className?: string }) {
  const place = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const taken = unused ?? newCanvas()
    unused = undefined
    canvas.current = taken
    place.current!.append(taken)
    const detach = stage.attach(taken)
    return () => {
      detach()
      taken.remove()
      unused = taken
    }
  }, [])
  const name = useSelector((state: RootState) => selectActiveImage(state)?.filename)
  useLayoutEffect(() => {
    canvas.current!.role = name ? 'img' : null
    canvas.current!.ariaLabel = name ?? null
  }, [name])
  return <div ref={place} className={className} />
}

/** Of the view that was left: a new one of this size takes longer than all that is drawn on it. */
let unused: HTMLCanvasElement | undefined

function newCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.className = 'size-full'
  canvas.dataset.testid = 'main-panel-image'
  return canvas
}
