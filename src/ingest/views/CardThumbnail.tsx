import { useEffect, useState } from 'react'
import { CanvasThumbnail } from '../../ui/pictures/CanvasThumbnail.tsx'
import { missingImagePicture } from '../../ui/pictures/missingImagePicture.ts'
import type { PictureFrame } from '../../ui/pictures/previewState.ts'
import type { CardImage } from '../model/cardImages.ts'
import { ingestThumbnailLoader, thumbnailKey } from '../thumbnails.ts'

/**
 * The size of the thumbnail that cameras put into each file, and the size that a cell of the grid needs when it stays
 * visible.
 */
const SMALL = 160
const SHARP = 320
const AT_REST_MS = 300

interface CardThumbnailProps {
  image: CardImage
  imageFit?: 'fit' | 'fill'
  /** Whether a sharper picture is loaded from the file when the cell stays visible. */
  isLarge?: boolean
}

/** A thumbnail of a photograph that is still on its card. It fills the available space. */
export function CardThumbnail({ image, imageFit, isLarge = false }: CardThumbnailProps) {
  const frame = useCardPicture(image, isLarge)
  if (frame === null) return <img src={missingImagePicture} alt="" className="size-full object-cover opacity-60" />
  return frame && <CanvasThumbnail image={frame.image} rotation={frame.rotation} imageFit={imageFit} />
}

/** Returns null if there is no picture. Requests are dropped when the thumbnail is no longer visible. */
function useCardPicture(image: CardImage, isLarge: boolean): PictureFrame | null | undefined {
  const [shown, setShown] = useState<{ image: CardImage; frame: PictureFrame | null }>()
  useEffect(() => {
    let isGone = false
    const load = async (size: number) => {
      const frame = await ingestThumbnailLoader.request(thumbnailKey(image, size), undefined, image, size)
      if (!isGone && (frame || size === SMALL)) setShown({ image, frame })
    }
    void load(SMALL)
    const timer = isLarge ? setTimeout(load, AT_REST_MS, SHARP) : undefined
    return () => {
      isGone = true
      clearTimeout(timer)
      const keys = [SMALL, SHARP].map(size => thumbnailKey(image, size))
      ingestThumbnailLoader.cancel(key => keys.includes(key))
    }
  }, [image, isLarge])
  return shown?.image === image ? shown.frame : recalled(image)
}

const recalled = (image: CardImage) =>
  ingestThumbnailLoader.getCached(thumbnailKey(image, SHARP)) ??
  ingestThumbnailLoader.getCached(thumbnailKey(image, SMALL)) ??
  undefined
