import { useLayoutEffect, useRef } from 'react'
import type { Asset } from '../../images/model/image.ts'
import { missingImagePicture } from '../../ui/pictures/missingImagePicture.ts'
import { thumbnails } from '../pictures/stage.ts'
import { useHasNoPicture } from './useHasNoPicture.ts'

/** A small picture, upright, as large as its place allows. It shows the former one until a better one is ready. */
export function Thumbnail({ image }: { image: Asset }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const draw = () => {
      const bitmap = (thumbnails.get(image) ?? thumbnails.standIn(image.id))?.bitmap
      if (!bitmap || !canvas.current) return
      canvas.current.width = bitmap.width
      canvas.current.height = bitmap.height
      canvas.current.getContext('2d', { alpha: false })!.drawImage(bitmap, 0, 0)
    }
    draw()
    return thumbnails.onChange(imageId => imageId === image.id && draw())
  }, [image])
  if (useHasNoPicture(thumbnails, image))
    return <img src={missingImagePicture} alt="" className="size-full object-contain opacity-60" />
  return <canvas ref={canvas} width={3} height={2} className="size-full object-contain" />
}
