import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import type { Size } from '../../core/geometry.ts'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage } from '../../images/select.ts'
import { sizeOnScreen, stage } from '../../pictures/stage.ts'

/** A place for the large picture. The one mounted last has it; when that goes, the former one has it again. */
export function StageCanvas({ className }: { className?: string }) {
  const place = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const taken = takeCanvas(sizeOnScreen(place.current!))
    canvas.current = taken
    place.current!.append(taken)
    const detach = stage.attach(taken)
    return () => {
      detach()
      taken.remove()
      unused.push(taken)
    }
  }, [])
  const name = useSelector((state: RootState) => selectActiveImage(state)?.filename)
  useLayoutEffect(() => {
    canvas.current!.role = name ? 'img' : null
    canvas.current!.ariaLabel = name ?? null
  }, [name])
  return <div ref={place} className={className} />
}

/** Of the views that were left: a new one, or another size, takes longer than all that is drawn on it. */
const unused: HTMLCanvasElement[] = []
const MOST = 2

function takeCanvas({ width, height }: Size): HTMLCanvasElement {
  const fitting = unused.findIndex(canvas => canvas.width === width && canvas.height === height)
  if (fitting >= 0) return unused.splice(fitting, 1)[0]!
  return unused.length < MOST ? newCanvas() : unused.shift()!
}

function newCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.className = 'size-full'
  canvas.dataset.testid = 'main-panel-image'
  return canvas
}
