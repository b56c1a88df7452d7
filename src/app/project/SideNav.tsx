import { useSelector } from 'react-redux'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { ChecklistSideNavButton } from '../../panels/sideNav/ChecklistSideNavButton.tsx'
import { CloseUpsButton } from '../../panels/sideNav/CloseUpsButton.tsx'
import { CropPanelButton } from '../../panels/sideNav/CropPanelButton.tsx'
import { PrimaryFacesIndicator, TertiaryFacesIndicator } from '../../panels/sideNav/FaceIndicators.tsx'
import { InfoPanelButton } from '../../panels/sideNav/InfoPanelButton.tsx'
import { PreEditPanelButton } from '../../panels/sideNav/PreEditPanelButton.tsx'
import { SideNavDivider } from '../../panels/sideNav/SideNavButton.tsx'
import { FocusScoreIndicator, VerdictNavIndicator } from '../../panels/sideNav/VerdictIndicators.tsx'

/**
 * The bar at the right edge of an open shoot, with buttons for the side panels at the top, and findings about the
 * photograph at the bottom.
 */
export function SideNav() {
  const hasImages = useSelector(selectHasVisibleImages)
  return (
    <nav className="flex w-11 shrink-0 flex-col justify-between border-cinderBlock border-l bg-caspar px-1 py-2 dark:border-satansHeart dark:bg-plagueis">
      <div className="flex flex-col items-center gap-[10px]">
        <CloseUpsButton />
        <SideNavDivider />
        <PreEditPanelButton />
        <CropPanelButton />
        <InfoPanelButton />
      </div>
      <div className="flex flex-col items-center gap-1">
        {hasImages && (
          <>
            <FocusScoreIndicator />
            <VerdictNavIndicator />
            <SideNavDivider />
            <PrimaryFacesIndicator />
            <TertiaryFacesIndicator />
          </>
        )}
        <ChecklistSideNavButton />
      </div>
    </nav>
  )
}
