import { useLayoutEffect, useRef } from 'react'
import type { Rotation } from '../../images/model/image.ts'
import { rotationTranslateOffsets } from '../model/turnedDrawing.ts'

interface LoadedImageCanvasProps {
  loadedAsset: { image: ImageBitmap | HTMLImageElement; width: number; height: number; rotation: Rotation }
  blur?: boolean
}

/** A picture at its natural size. */
export function LoadedImageCanvas({ loadedAsset, blur = false }: LoadedImageCanvasProps) {
  const { image, width, height, rotation } = loadedAsset
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    if (width > 0 && height > 0) canvas.current?.getContext('2d')?.drawImage(image, 0, 0, width, height)
  }, [image, width, height])
  return (
    <canvas
      ref={canvas}
      width={width}
      height={height}
      style={{
        transform: `rotate(${rotation}deg) translate(${rotationTranslateOffsets[rotation]})`,
        transformOrigin: 'top left',
        filter: blur ? 'blur(10px)' : undefined,
      }}
    />
  )
}
