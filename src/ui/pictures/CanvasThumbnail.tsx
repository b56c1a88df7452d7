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
  const place = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const taken = takeCanvas()
    canvas.current = taken
    place.current!.append(taken)
    return () => giveBack(taken)
  }, [])
  useLayoutEffect(() => drawUpright(canvas.current!, image, rotation), [image, rotation])
  const fit = imageFit === 'fit' ? '*:object-contain' : '*:object-cover'
  return <div ref={place} className={cn('size-full *:size-full', fit, className)} />
})

/** A new canvas takes longer than all that is drawn on it: while somebody hurries along a list, the same ones go round. */
const unused: HTMLCanvasElement[] = []
const MOST_UNUSED = 50

const takeCanvas = () => unused.pop() ?? document.createElement('canvas')

function giveBack(canvas: HTMLCanvasElement): void {
  canvas.remove()
  canvas.hidden = true // until another picture has been drawn over this one
  if (unused.length < MOST_UNUSED) unused.push(canvas)
}

function drawUpright(canvas: HTMLCanvasElement, image: PictureFrame['image'], rotation: number): void {
  const { width, height } = image
  if (!width || !height) return // it has been closed: what is drawn stays
  const isQuarterTurn = rotation % 180 !== 0
  const size = isQuarterTurn ? { width: height, height: width } : { width, height }
  if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size)
  const context = canvas.getContext('2d', { alpha: false })!
  context.resetTransform()
  context.translate(canvas.width / 2, canvas.height / 2)
  context.rotate((rotation * Math.PI) / 180)
  context.drawImage(image, -width / 2, -height / 2)
  canvas.hidden = false
}
