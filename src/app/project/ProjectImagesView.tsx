import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectDisplayedImages } from '../../filters/select.ts'
import { ShootTypePrompt } from '../../home/views/shootType/ShootTypePrompt.tsx'
import { selectImagesLoading, selectOrderedImageIds } from '../../images/select.ts'
import { EmptyFilterResult } from '../../panels/filters/views/EmptyFilterResult.tsx'
import { Filmstrip } from '../../panels/lists/views/Filmstrip.tsx'
import { DisconnectedSourcePage } from '../../panels/views/DisconnectedSourcePage.tsx'
import { GridBreadcrumbHeader } from '../../panels/views/GridBreadcrumbHeader.tsx'
import { StatusBar } from '../../panels/views/StatusBar.tsx'
import { useIsSourceLost } from '../../panels/views/useIsSourceLost.ts'
import { cn } from '../../ui/cn.ts'
import { Spinner } from '../../ui/progress/Spinner.tsx'
import { useFilmstripLayout } from '../../viewer/useFilmstripLayout.ts'
import { FolderAwayNotice } from '../../viewer/views/FolderAwayNotice.tsx'
import { MainPicture } from '../../viewer/views/MainPicture.tsx'
import { UnsavedNotice } from '../../viewer/views/UnsavedNotice.tsx'
import { ViewerPromptAnchors } from '../../viewer/views/ViewerPromptAnchors.tsx'
import { ViewerToast } from '../../viewer/views/ViewerToast.tsx'

/**
 * The photographs of the open project: a strip of small ones beside the large one. Both have their places before the
 * photographs are known: the large one is made for the size of its own.
 */
export function ProjectImagesView() {
  const isEmpty = useSelector((state: RootState) => !selectDisplayedImages(state).length)
  const hasImages = useSelector((state: RootState) => selectOrderedImageIds(state).length > 0)
  const loading = useSelector(selectImagesLoading)
  const { filmstripOnBottom } = useFilmstripLayout()
  if (useIsSourceLost())
    return (
      <div className="flex h-full flex-col">
        <GridBreadcrumbHeader />
        <DisconnectedSourcePage />
      </div>
    )
  return (
    <div className={cn('flex h-full', filmstripOnBottom && 'flex-col-reverse')}>
      <Filmstrip />
      <main className="flex min-h-0 min-w-0 grow flex-col">
        <div className="relative min-h-0 grow">
          <MainPicture />
          {isEmpty && !loading && hasImages && <EmptyFilterResult />}
          {isEmpty && loading && (
            <div className="absolute inset-0 grid place-items-center">
              <Spinner variant="loading" />
            </div>
          )}
          <div role="status" className="pointer-events-none absolute inset-x-3 top-3 flex flex-col items-center gap-2">
            <FolderAwayNotice />
            <UnsavedNotice />
          </div>
          <ViewerToast />
          <ShootTypePrompt />
          <ViewerPromptAnchors />
        </div>
        <StatusBar />
      </main>
    </div>
  )
}
