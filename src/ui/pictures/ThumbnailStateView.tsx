import type { Size } from '../../core/geometry.ts'
import { LateSpinner } from '../progress/LateSpinner.tsx'
import { CanvasThumbnail } from './CanvasThumbnail.tsx'
import { missingImagePicture } from './missingImagePicture.ts'
import type { StyledPreviewState } from './previewState.ts'
import { StyledThumbnailShimmer } from './StyledThumbnailShimmer.tsx'

interface ThumbnailStateViewProps {
  state: StyledPreviewState
  showSpinner?: boolean
  /** The size of its place, if known. */
  place?: Size
}

/** Shows the small picture of a photograph in every list and view, or what stands in for it. It fills its place. */
export function ThumbnailStateView({ state, showSpinner = true, place }: ThumbnailStateViewProps) {
  if (state.kind === 'loading') return showSpinner && <LateSpinner testId="thumbnail-loading-spinner" />
  if (state.kind === 'unavailable')
    return (
      <img
        src={missingImagePicture}
        alt=""
        data-testid="thumbnail-missing"
        className="size-full object-cover opacity-60 dark:opacity-30"
      />
    )
  const { image, rotation } = state.frame
  return (
    <>
      <CanvasThumbnail image={image} rotation={rotation} place={place} />
      <StyledThumbnailShimmer pending={state.kind === 'standin' && state.awaiting === 'styled'} />
    </>
  )
}
