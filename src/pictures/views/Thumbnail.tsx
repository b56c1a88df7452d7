import type { Size } from '../../core/geometry.ts'
import type { Asset } from '../../images/model/image.ts'
import { ThumbnailStateView } from '../../ui/pictures/ThumbnailStateView.tsx'
import { thumbnails } from '../stage.ts'
import { usePictureState } from './usePictureState.ts'

/** The small picture of a photograph. It has already been requested, together with the others around it. */
export const Thumbnail = ({ image, place }: { image: Asset; place?: Size }) => (
  <ThumbnailStateView state={usePictureState(thumbnails, image)} place={place} />
)
