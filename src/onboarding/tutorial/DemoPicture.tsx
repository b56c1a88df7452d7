import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import { demoPictures } from './demoPictures.ts'
import type { DemoImage } from './photographs.ts'

interface DemoPictureProps {
  image: DemoImage
  /** Pixels; without it the picture keeps its size. */
  height?: number
  className?: string
}

/** Draws a photograph that lies ready, before the next frame; never another one in its place. */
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
