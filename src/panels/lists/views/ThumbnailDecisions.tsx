import type { Asset } from '../../../images/model/image.ts'
import { hasKnownMarks } from '../../../images/select.ts'
import { useIsUnsaved } from '../../../images/unsaved.ts'
import { RatingLozenge } from '../../../ui/ratings/RatingLozenge.tsx'
import { rateImage } from '../../../viewer/ratings.ts'
import { RatingsScanningPlaceholder } from '../../../viewer/views/RatingsScanningPlaceholder.tsx'
import { TagMarks } from '../../../viewer/views/TagMarks.tsx'
import { TagScanningPlaceholder } from '../../../viewer/views/TagScanningPlaceholder.tsx'

// The rating and tags of an image in a list, where they can also be changed.

interface ThumbnailDecisionsProps {
  image: Asset
  isActive: boolean
  isSelected: boolean
  /**
   * Whether the pointer is on the thumbnail. Only then are controls created, because otherwise thousands would be
   * created during scrolling.
   */
  isPointedAt: boolean
  /** The side on which tooltips appear. */
  side: 'above' | 'right' | 'left'
}

export function ThumbnailRating({ image, isActive, isSelected, isPointedAt, side }: ThumbnailDecisionsProps) {
  const isUnsaved = useIsUnsaved(image.id)
  if (!hasKnownMarks(image)) return <RatingsScanningPlaceholder />
  return (
    <RatingLozenge
      rating={image.rating}
      color={image.color}
      isUnsaved={isUnsaved}
      isActive={isActive}
      isSelected={isSelected}
      tooltipOrientation={side === 'above' ? 'above' : 'right'}
      tooltipArrowOffset={side === 'above' ? 9 : 7}
      onRatingChange={isPointedAt ? rating => rateImage(image.id, rating) : undefined}
    />
  )
}

/** The offsets of the tooltip arrows, so that each one points at its own box: reject and tag. */
const arrowOffsets = { above: [4, 4], right: [26, 10], left: [4, 20] } as const

export function ThumbnailTags({ image, isActive, isSelected, isPointedAt, side }: ThumbnailDecisionsProps) {
  if (!hasKnownMarks(image)) return <TagScanningPlaceholder forceTooltipLeft={side === 'left'} />
  return (
    <TagMarks
      image={image}
      onThumbnail
      isLive={isPointedAt}
      isOnDark={isActive || isSelected}
      isSelected={isSelected}
      orientation={side}
      arrowOffsets={arrowOffsets[side]}
    />
  )
}
