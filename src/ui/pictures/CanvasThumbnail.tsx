import { memo, useLayoutEffect, useRef } from 'react'
import type { Size } from '../../core/geometry.ts'
import { cn } from '../cn.ts'
import type { PictureFrame } from './previewState.ts'

interface CanvasThumbnailProps {
  image: PictureFrame['image']
  rotation?: number
  /** Whether all of it is seen, or all of its place is covered. */
  imageFit?: 'fit' | 'fill'
  /** Its place in layout pixels, where it is known: drawn for it, the picture need not be scaled again in each frame. */
  place?: Size
  className?: string
}

/** A small picture, upright, as large as its place allows. */
export const CanvasThumbnail = memo(function CanvasThumbnail(props: CanvasThumbnailProps) {
  const { image, rotation = 0, imageFit = 'fit', place, className } = props
  const holder = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const taken = takeCanvas()
    canvas.current = taken
    holder.current!.append(taken)
    return () => giveBack(taken)
  }, [])
  useLayoutEffect(() => drawUpright(canvas.current!, image, rotation, place), [image, rotation, place])
  const fit = imageFit === 'fit' ? '*:object-contain' : '*:object-cover'
  return <div ref={holder} className={cn('size-full *:size-full', fit, className)} />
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

/**
 * All are drawn here, and shown by canvases that only hold the result: the browser would copy every canvas that can be
 * drawn on in each frame, whether anything had changed or not.
 */
let table: OffscreenCanvas | undefined

function drawUpright(canvas: HTMLCanvasElement, image: PictureFrame['image'], rotation: number, place?: Size): void {
  if (!image.width || !image.height) return // it has been closed: what is drawn stays
  const isQuarterTurn = rotation % 180 !== 0
  const [width, height] = isQuarterTurn ? [image.height, image.width] : [image.width, image.height]
  const scale = place ? Math.min(place.width / width, place.height / height) * devicePixelRatio : 1
  table ??= new OffscreenCanvas(1, 1)
  const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
  // setting a size, even the same, takes as long as the drawing
  if (table.width !== size.width || table.height !== size.height) Object.assign(table, size)
  const context = table.getContext('2d', { alpha: false })!
  context.resetTransform()
  context.translate(table.width / 2, table.height / 2)
  context.rotate((rotation * Math.PI) / 180)
  const [across, down] = [image.width * scale, image.height * scale]
  context.drawImage(image, -across / 2, -down / 2, across, down)
  if (canvas.width !== table.width) canvas.width = table.width
  if (canvas.height !== table.height) canvas.height = table.height
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(table.transferToImageBitmap())
  canvas.hidden = false
}
