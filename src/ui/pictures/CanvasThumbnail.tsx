import { memo, useLayoutEffect, useRef } from 'react'
import { cn } from '../cn.ts'
import type { PictureFrame } from './previewState.ts'

interface CanvasThumbnailProps {
  image: PictureFrame['image']
  rotation?: number
  /** Whether all of it is seen, or all of its place is covered. */
  imageFit?: 'fit' | 'fill'
  className?: string
}

/** A small picture, upright, as large as its place allows. */
export const CanvasThumbnail = memo(function CanvasThumbnail(props: CanvasThumbnailProps) {
  const { image, rotation = 0, imageFit = 'fit', className } = props
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => drawUpright(canvas.current!, image, rotation), [image, rotation])
  return (
    <canvas
      ref={canvas}
      className={cn('size-full', imageFit === 'fit' ? 'object-contain' : 'object-cover', className)}
    />
  )
})

function drawUpright(canvas: HTMLCanvasElement, image: PictureFrame['image'], rotation: number): void {
  const { width, height } = image
  if (!width || !height) return // it has been closed: what is drawn stays
  const isQuarterTurn = rotation % 180 !== 0
  Object.assign(canvas, isQuarterTurn ? { width: height, height: width } : { width, height })
  const context = canvas.getContext('2d', { alpha: false })!
  context.translate(canvas.width / 2, canvas.height / 2)
  context.rotate((rotation * Math.PI) / 180)
  context.drawImage(image, -width / 2, -height / 2)
}
