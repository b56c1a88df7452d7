import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { decodeOrder } from '../model/decodeWindows.ts'
import type { Asset } from '../model/image.ts'
import { previews, stage } from '../pictures/stage.ts'

const depth = { ahead: 16, behind: 8 }

/** The large picture, and those that must lie ready around it. */
export function MainPicture() {
  const canvas = useRef<HTMLCanvasElement>(null)
  const images = useSelector(selectDisplayedImages)
  const index = useSelector(selectActiveImageIndex)
  const previousIndex = useRef<number | null>(null)

  useLayoutEffect(() => stage.attach(canvas.current!), [])
  useLayoutEffect(() => {
    const active = index === null ? null : (images.at(index) ?? null)
    stage.show(active)
    if (index === null) return
    const order = decodeOrder(index, previousIndex.current, images.length, depth)
    previews.prepare(order.map(at => images.at(at)).filter((image): image is Asset => !!image))
    previousIndex.current = index
  }, [images, index])

  return <canvas ref={canvas} data-testid="main-panel-image" className="absolute inset-0 size-full" />
}
