import { useSelector } from 'react-redux'
import { selectFilmstripPosition } from '../../preferences/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

interface TagScanningPlaceholderProps {
  mainPanel?: boolean
  forceTooltipLeft?: boolean
}

/** Replaces the check boxes of the tag until the ratings of an image have been read. */
export function TagScanningPlaceholder({ mainPanel, forceTooltipLeft }: TagScanningPlaceholderProps) {
  const { t } = useTranslation()
  const isAtBottom = useSelector(selectFilmstripPosition) === 'bottom'
  const orientation = forceTooltipLeft ? 'left' : mainPanel || isAtBottom ? 'above' : 'right'
  const arrowOffset = mainPanel ? 5 : isAtBottom ? 6 : forceTooltipLeft ? 4 : 8
  return (
    <Tooltip text={t('loadingState.scanningRatings')} orientation={orientation} arrowOffset={arrowOffset}>
      <span className="flex animate-pulse gap-1 *:size-3 *:bg-cinderBlock dark:*:bg-kahu">
        <span />
        <span />
      </span>
    </Tooltip>
  )
}
