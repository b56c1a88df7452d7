import type { Size } from '../../core/geometry.ts'
import type { Asset } from '../../images/model/image.ts'
import { ThumbnailStateView } from '../../ui/pictures/ThumbnailStateView.tsx'
import { cellPictures, thumbnails } from '../stage.ts'
import { usePictureState } from './usePictureState.ts'

/** A photograph in a grid. It is small at once, then sharp at the size of its cell. */
export function CellThumbnail({ image, place }: { image: Asset; place: Size }) {
  const small = usePictureState(thumbnails, image)
  const sharp = usePictureState(cellPictures, image)
  return <ThumbnailStateView state={'frame' in sharp ? sharp : small} place={place} />
}
