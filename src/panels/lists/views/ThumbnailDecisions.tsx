import type { Asset } from '../../../images/model/image.ts'
import { hasKnownMarks } from '../../../images/select.ts'
import { useIsUnsaved } from '../../../images/unsaved.ts'
import { RatingLozenge } from '../../../ui/ratings/RatingLozenge.tsx'
import { rateImage } from '../../../viewer/ratings.ts'
import { RatingsScanningPlaceholder } from '../../../viewer/views/RatingsScanningPlaceholder.tsx'
import { TagMarks } from '../../../viewer/views/TagMarks.tsx'
import { TagScanningPlaceholder } from '../../../viewer/views/TagScanningPlaceholder.tsx'

// What has been decided about an image, to be changed where it stands in a list.

interface ThumbnailDecisionsProps {
  image: Asset
  isActive: boolean
  isSelected: boolean
  /** The pointer is there: only then are there controls, else thousands would pass by that nobody touches. */
  isPointedAt: boolean
  /** Where the tooltips stand. */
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

/** Of the boxes that reject and tag: the bubble points at its own. */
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
