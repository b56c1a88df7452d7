import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import { demoPictures } from './demoPictures.ts'
import type { DemoImage } from './photographs.ts'

interface DemoPictureProps {
  image: DemoImage
  /** The height in pixels. By default, the picture keeps its size. */
  height?: number
  className?: string
}

/** Draws a loaded photograph before the next frame, so that the previous one never appears in its place. */
export function DemoPicture({ image, height, className }: DemoPictureProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useSyncExternalStore(demoPictures.subscribe, demoPictures.getSnapshot)
  const picture = demoPictures.get(image)
  useLayoutEffect(() => {
    const { width, height: high } = picture ?? { width: 0, height: 1 }
    const scale = height ? (height * devicePixelRatio) / high : 1
    canvas.current!.width = width * scale
    canvas.current!.height = high * scale
    if (picture) canvas.current!.getContext('2d')!.drawImage(picture, 0, 0, width * scale, high * scale)
  }, [picture, height])
  return <canvas ref={canvas} data-photograph={picture && image.id} className={className} />
}
