/*
 * Draws the marks of the active image below one condition: once they are known, the rating control
 * and the tag marks appear, and until then a placeholder stands in for each. Changes go out
 * through `rateImage` and `colorImage` with the image's id, and the new values come back through
 * the store. Opening the colour menu clears a rating toast but leaves toasts of other types.
 */
import { useSelector } from 'react-redux'
import { hasKnownMarks, selectActiveImage } from '../../images/select.ts'
import { useIsUnsaved } from '../../images/unsaved.ts'
import { cn } from '../../ui/cn.ts'
import { useUiHost } from '../../ui/host.tsx'
import type { RatingLozengeProps } from '../../ui/ratings/RatingLozenge.tsx'
import { colorImage, rateImage } from '../ratings.ts'
import { viewerToastHandle } from '../viewerToast.ts'
import { RatingLozengeWithColorMenu } from './RatingLozengeWithColorMenu.tsx'
import { RatingsScanningPlaceholder } from './RatingsScanningPlaceholder.tsx'
import { TagMarks } from './TagMarks.tsx'
import { TagScanningPlaceholder } from './TagScanningPlaceholder.tsx'

/**
 * A `variant` of 'dark' forces the dark look, while 'default' still turns dark with the theme.
 */
interface ActiveImageRatingBarProps extends Pick<RatingLozengeProps, 'colorRatingExpansionDirection' | 'variant'> {
  /** Otherwise the bar is at the right. */
  centered?: boolean
}

/** Shows the rating, colour and tag of the large picture, and changes them with the mouse. */
export function ActiveImageRatingBar(props: ActiveImageRatingBarProps) {
  const { centered = true, colorRatingExpansionDirection, variant = 'default' } = props
  const image = useSelector(selectActiveImage)
  // React needs the same hooks in each render, so this one runs before the return for a missing
  // image and has to accept an empty id.
  const isUnsaved = useIsUnsaved(image?.id ?? '')
  // The theme hook stands on the left of `||` for the same reason: on the right, it would be
  // skipped whenever `variant` is 'dark'.
  const isOnDark = useUiHost().useTheme() === 'dark' || variant === 'dark'
  if (!image) return null
  // Decides for both halves of the bar, so the rating and the tag switch from placeholder to
  // control in the same render.
  const isKnown = hasKnownMarks(image)
  return (
    <div className={cn('flex items-center gap-2', centered ? 'justify-center' : 'justify-end')}>
      <span
        data-testid="active-image-rating"
        className={cn('flex min-w-[106px]', !colorRatingExpansionDirection && 'justify-center')}
      >
        {isKnown ? (
          <RatingLozengeWithColorMenu
            rating={image.rating}
            color={image.color}
            isUnsaved={isUnsaved}
            large
            tooltipOrientation="above"
            tooltipArrowOffset={5}
            colorRatingExpansionDirection={colorRatingExpansionDirection}
            variant={isOnDark ? 'dark' : 'default'}
            onRatingChange={rating => rateImage(image.id, rating)}
            onColorChange={color => colorImage(image.id, color)}
            onMenuOpen={viewerToastHandle.clearRatingToast}
          />
        ) : (
          <RatingsScanningPlaceholder large />
        )}
      </span>
      {isKnown ? (
        <TagMarks
          image={image}
          size="large"
          isOnDark={isOnDark}
          orientation="above"
          arrowOffsets={[4, 4]}
          testId="main-panel"
        />
      ) : (
        <TagScanningPlaceholder mainPanel />
      )}
    </div>
  )
}
