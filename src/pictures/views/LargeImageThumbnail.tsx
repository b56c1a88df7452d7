import { useEffect } from 'react'
import type { Asset } from '../../images/model/image.ts'
import { AspectRatioBox } from '../../ui/pictures/AspectRatioBox.tsx'
import { ThumbnailStateView } from '../../ui/pictures/ThumbnailStateView.tsx'
import { previews } from '../stage.ts'
import { usePictureState } from './usePictureState.ts'

/** A photograph in a view of its own, too large for a thumbnail. It loads even if it is far from the active one. */
export function LargeImageThumbnail({ image }: { image: Asset }) {
  useEffect(() => previews.prepareAlso(image), [image])
  return (
    <AspectRatioBox>
      <ThumbnailStateView state={usePictureState(previews, image)} showSpinner={false} />
    </AspectRatioBox>
  )
}
