import { useLayoutEffect, useRef } from 'react'
import type { Asset } from '../model/image.ts'
import { thumbnails } from '../pictures/stage.ts'

/** A small picture, upright, as large as its place allows. It shows the former one until a better one is ready. */
export function Thumbnail({ image }: { image: Asset }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const draw = () => {
      const picture = thumbnails.get(image) ?? thumbnails.standIn(image.id)
      if (!picture || !canvas.current) return
      canvas.current.width = picture.width
      canvas.current.height = picture.height
      canvas.current.getContext('2d', { alpha: false })!.drawImage(picture, 0, 0)
    }
    draw()
    return thumbnails.onChange(imageId => imageId === image.id && draw())
  }, [image])
  return <canvas ref={canvas} width={3} height={2} className="size-full object-contain" />
}
