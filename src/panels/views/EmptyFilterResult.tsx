import { useDispatch } from 'react-redux'
import { allFiltersCleared } from '../../images/images.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { EmptyCollectionIllustration } from '../../ui/icons/builderIllustrations.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/** In place of the photographs when none passes the filters: with the way back to them. */
export function EmptyFilterResult({ allowClearFilters = true }: { allowClearFilters?: boolean }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  return (
    <div
      role="status"
      data-testid="no-images-in-filter-group"
      className="absolute inset-0 flex flex-col items-center justify-center gap-6 bg-caspar px-8 text-center dark:bg-plagueis"
    >
      <span role="img" aria-label={t('viewer.emptyImageSet.illustrationAlt')}>
        <EmptyCollectionIllustration />
      </span>
      <h1 className="font-semibold text-22">
        <Message id="viewer.emptyImageSet.noPhotosMatchFilters" />
      </h1>
      {allowClearFilters && (
        <Button data-testid="clear-all-filters-button" onClick={() => dispatch(allFiltersCleared())}>
          <Message id="viewer.emptyImageSet.clearFilters" />
        </Button>
      )}
    </div>
  )
}
