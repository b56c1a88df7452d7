import { useSelector } from 'react-redux'
import { selectFilmstripPosition } from '../../preferences/select.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

/** Replaces the stars until the ratings of an image have been read. */
export function RatingsScanningPlaceholder({ large = false }: { large?: boolean }) {
  const { t } = useTranslation()
  const isAbove = useSelector(selectFilmstripPosition) === 'bottom' || large
  return (
    <Tooltip
      text={t('loadingState.scanningRatings')}
      orientation={isAbove ? 'above' : 'right'}
      arrowOffset={large ? 5 : undefined}
    >
      <span
        className={cn(
          'animate-pulse rounded-full bg-cinderBlock dark:bg-kahu',
          large ? 'h-4 w-[76px]' : 'h-3 w-[50px]',
        )}
      />
    </Tooltip>
  )
}
