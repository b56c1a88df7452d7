import { useSelector } from 'react-redux'
import { routes } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { selectFinElementSelected } from '../../images/select.ts'
import { FilterPanel } from '../../panels/filters/FilterPanel.tsx'
import { SortOptionButtons } from '../../panels/filters/sort/SortOptionButtons.tsx'
import { PrivateImagesNotice } from '../../panels/toolbar/PrivateImagesNotice.tsx'
import { SurveyModeButton } from '../../panels/toolbar/SurveyModeButton.tsx'
import { ThumbnailWidthSlider } from '../../panels/toolbar/ThumbnailWidthSlider.tsx'
import { GridViewButton, LoupeViewButton, ScenesViewButton } from '../../panels/toolbar/ViewModeButton.tsx'
import { ZoomButtons } from '../../panels/toolbar/ZoomButtons.tsx'
import { ShipAndEditButton } from '../../ship/views/ShipAndEditButton.tsx'
import { ToolbarDivider } from '../../ui/buttons/ToolbarDivider.tsx'
import { cn } from '../../ui/cn.ts'

/** The toolbar at the top of an open shoot. Rooms add their buttons here. */
export function ViewToolbar() {
  const isAtEnd = useSelector(selectFinElementSelected)
  const isInGrid = useSelector(selectRoute) === routes.projectOpenGridView
  const ofPhotograph = cn('contents', isAtEnd && 'invisible') // keeps the space, so that nothing moves under the mouse
  return (
    <div
      role="toolbar"
      className="relative z-10 flex h-12 shrink-0 items-center justify-between gap-4 border-cinderBlock border-b bg-caspar px-3 dark:border-satansHeart dark:bg-plagueis"
    >
      <div className="flex min-w-0 items-center gap-2">
        <GridViewButton />
        <ScenesViewButton />
        <LoupeViewButton />
        <ToolbarDivider />
        <div className={ofPhotograph}>
          <SurveyModeButton />
        </div>
        <SortOptionButtons />
        <FilterPanel />
      </div>
      <div className="flex shrink-0 items-center gap-2">
        <PrivateImagesNotice />
        <div className={ofPhotograph}>{isInGrid ? <ThumbnailWidthSlider /> : <ZoomButtons />}</div>
        <ShipAndEditButton />
      </div>
    </div>
  )
}
