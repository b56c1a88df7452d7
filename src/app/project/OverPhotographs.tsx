import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { ShootTypePrompt } from '../../home/views/shootType/ShootTypePrompt.tsx'
import { selectImagesLoading, selectOrderedImageIds } from '../../images/select.ts'
import { EmptyFilterResult } from '../../panels/filters/views/EmptyFilterResult.tsx'
import { FirstPassExplainerOverlay } from '../../panels/verdicts/FirstPassExplainerOverlay.tsx'
import { Spinner } from '../../ui/progress/Spinner.tsx'
import { FolderAwayNotice } from '../../viewer/views/FolderAwayNotice.tsx'
import { UnsavedNotice } from '../../viewer/views/UnsavedNotice.tsx'
import { ViewerPromptAnchors } from '../../viewer/views/ViewerPromptAnchors.tsx'
import { ViewerToast } from '../../viewer/views/ViewerToast.tsx'

/**
 * Everything that appears on top of the photographs: the reason why there are none, notices, messages and questions.
 */
export function OverPhotographs() {
  const isEmpty = !useSelector(selectHasVisibleImages)
  const hasImages = useSelector((state: RootState) => selectOrderedImageIds(state).length > 0)
  const isLoading = useSelector(selectImagesLoading)
  return (
    <div className="over-photographs pointer-events-none">
      {isEmpty && !isLoading && hasImages && <EmptyFilterResult />}
      {isEmpty && isLoading && (
        <div className="absolute inset-0 grid place-items-center">
          <Spinner variant="loading" />
        </div>
      )}
      <div role="status" className="absolute inset-x-3 top-3 flex flex-col items-center gap-2">
        <FolderAwayNotice />
        <UnsavedNotice />
      </div>
      <FirstPassExplainerOverlay />
      <ViewerToast />
      <ShootTypePrompt />
      <ViewerPromptAnchors />
    </div>
  )
}
