import { memo, useLayoutEffect, useRef } from 'react'
import type { Size } from '../../core/geometry.ts'
import { cn } from '../cn.ts'
import type { PictureFrame } from './previewState.ts'

interface CanvasThumbnailProps {
  image: PictureFrame['image']
  rotation?: number
  /** Whether the whole picture is visible, or the whole place is filled. */
  imageFit?: 'fit' | 'fill'
  /**
   * The size of its place in layout pixels, if known. The picture is then drawn in that size, and need not be scaled
   * again in each frame.
   */
  place?: Size
  className?: string
}

/** Draws a small picture upright, as large as its place allows. */
export const CanvasThumbnail = memo(function CanvasThumbnail(props: CanvasThumbnailProps) {
  const { image, rotation = 0, imageFit = 'fit', place, className } = props
  const holder = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(undefined)
  useLayoutEffect(() => () => giveBack(canvas.current), [])
  useLayoutEffect(() => {
    if (!image.width || !image.height) return // the picture has been closed: what is already drawn stays
    const size = drawUpright(image, rotation, place)
    const fitting = canvas.current && isOfSize(canvas.current, size) ? canvas.current : takeCanvas(size)
    show(fitting)
    if (fitting === canvas.current) return
    giveBack(canvas.current)
    canvas.current = fitting
    holder.current!.append(fitting)
  }, [image, rotation, place])
  const fit = imageFit === 'fit' ? '*:object-contain' : '*:object-cover'
  return <div ref={holder} className={cn('size-full *:size-full', fit, className)} />
})

/**
 * Canvases for later use. A new canvas or a new size takes longer than everything drawn on it, because its memory is
 * new. So the same ones are used again when someone scrolls fast or changes views.
 */
const unused: HTMLCanvasElement[] = []
const MOST_UNUSED = 100

const isOfSize = (canvas: HTMLCanvasElement, { width, height }: Size) =>
  canvas.width === width && canvas.height === height

function takeCanvas(size: Size): HTMLCanvasElement {
  const at = unused.findLastIndex(canvas => isOfSize(canvas, size))
  if (at >= 0) return unused.splice(at, 1)[0]!
  return Object.assign(document.createElement('canvas'), size)
}

function giveBack(canvas: HTMLCanvasElement | undefined): void {
  if (!canvas) return
  canvas.remove()
  unused.push(canvas)
  if (unused.length > MOST_UNUSED) unused.shift()
}

/**
 * All pictures are drawn on this canvas. The visible canvases only hold the results: the browser would copy every
 * canvas that can be drawn on in each frame, even without changes.
 */
let table: OffscreenCanvas | undefined

function drawUpright(image: PictureFrame['image'], rotation: number, place?: Size): Size {
  const isQuarterTurn = rotation % 180 !== 0
  const [width, height] = isQuarterTurn ? [image.height, image.width] : [image.width, image.height]
  const scale = place ? Math.min(place.width / width, place.height / height) * devicePixelRatio : 1
  table ??= new OffscreenCanvas(1, 1)
  const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
  // setting a size takes as long as drawing, even if it is the same
  if (table.width !== size.width || table.height !== size.height) Object.assign(table, size)
  const context = table.getContext('2d', { alpha: false })!
  context.resetTransform()
  context.translate(table.width / 2, table.height / 2)
  context.rotate((rotation * Math.PI) / 180)
  const [across, down] = [image.width * scale, image.height * scale]
  context.drawImage(image, -across / 2, -down / 2, across, down)
  return size
}

const show = (canvas: HTMLCanvasElement) =>
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(table!.transferToImageBitmap())
