/*
 * Fills the picture area with an illustration and a message when the filters leave nothing to
 * show. The button dispatches allFiltersCleared, which is also one of the actions that
 * filterToastWorkflow listens for, so the component needs no callback from its parent.
 */
import { useDispatch } from 'react-redux'
import { allFiltersCleared } from '../../../images/images.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { EmptyCollectionIllustration } from '../../../ui/icons/builderIllustrations.tsx'
import { EmptyView } from '../../../ui/layout/EmptyView.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'

/** Shown when no photograph passes the filters, with a button that clears them. */
export function EmptyFilterResult({ allowClearFilters = true }: { allowClearFilters?: boolean }) {
  // With allowClearFilters set to false, the actions become false and React draws nothing in their
  // place, while the heading and picture stay. Leaving the prop out shows the button.
  const { t } = useTranslation()
  const dispatch = useDispatch()
  return (
    <EmptyView
      role="status"
      data-testid="no-images-in-filter-group"
      className="pointer-events-auto absolute inset-0 bg-caspar dark:bg-plagueis"
      picture={<EmptyCollectionIllustration />}
      pictureLabel={t('viewer.emptyImageSet.illustrationAlt')}
      heading={<Message id="viewer.emptyImageSet.noPhotosMatchFilters" />}
      actions={
        allowClearFilters && (
          <Button data-testid="clear-all-filters-button" onClick={() => dispatch(allFiltersCleared())}>
            <Message id="viewer.emptyImageSet.clearFilters" />
          </Button>
        )
      }
    />
  )
}
