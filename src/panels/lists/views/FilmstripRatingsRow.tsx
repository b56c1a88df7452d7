/*
 * Shows the rating and the tag of an image as controls, or two placeholders as long as its marks
 * are not known. A new rating goes to rateImage with the id of the image, and the row shows the
 * result when it receives the changed image.
 */
import type { Asset } from '../../../images/model/image.ts'
import { hasKnownMarks } from '../../../images/select.ts'
import { useIsUnsaved } from '../../../images/unsaved.ts'
import { RatingLozenge } from '../../../ui/ratings/RatingLozenge.tsx'
import { rateImage } from '../../../viewer/ratings.ts'
import { RatingsScanningPlaceholder } from '../../../viewer/views/RatingsScanningPlaceholder.tsx'
import { TagMarks } from '../../../viewer/views/TagMarks.tsx'
import { TagScanningPlaceholder } from '../../../viewer/views/TagScanningPlaceholder.tsx'

interface FilmstripRatingsRowProps {
  image: Asset
  onBottom: boolean
  isActive: boolean
  isSelected: boolean
}

/** What has been decided about an image, to be changed where it stands in the strip. */
export function FilmstripRatingsRow({ image, onBottom, isActive, isSelected }: FilmstripRatingsRowProps) {
  // Has to run before the early return below, so that the number of hooks stays the same when the
  // marks become known.
  const isUnsaved = useIsUnsaved(image.id)
  const orientation = onBottom ? 'above' : 'right'
  if (!hasKnownMarks(image))
    return (
      <span className="flex items-center gap-2">
        <RatingsScanningPlaceholder />
        <TagScanningPlaceholder />
      </span>
    )
  // Active and selected items both have a dark look for the tag marks, hence one flag for the two.
  return (
    <span className="flex items-center gap-1">
      <RatingLozenge
        rating={image.rating}
        color={image.color}
        isUnsaved={isUnsaved}
        isActive={isActive}
        isSelected={isSelected}
        tooltipOrientation={orientation}
        tooltipArrowOffset={onBottom ? 9 : 7}
        onRatingChange={rating => rateImage(image.id, rating)}
      />
      <TagMarks
        image={image}
        onThumbnail
        isOnDark={isActive || isSelected}
        isSelected={isSelected}
        orientation={orientation}
        arrowOffsets={onBottom ? [4, 4] : [26, 10]}
      />
    </span>
  )
}
