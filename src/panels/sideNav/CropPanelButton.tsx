/*
 * Toggles crop mode from the side navigation and marks the icon with a small square when the
 * active photograph has a crop.
 */
import { Crop } from 'lucide-react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage, selectCropPanelOpen } from '../../images/select.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toggleCropMode } from '../crop/commands.ts'
import { SideNavButton } from './SideNavButton.tsx'

export function CropPanelButton() {
  const { t } = useTranslation()
  const isOpen = useSelector(selectCropPanelOpen)
  // The crop is reduced to a boolean, so adjusting an existing crop does not render the button
  // again through this selector. The mark does not depend on the panel being open; just its colour
  // does.
  const isCropped = useSelector((state: RootState) => !!selectActiveImage(state)?.crop)
  return (
    <SideNavButton
      isOpen={isOpen}
      name={t('sidenav.tooltip.cropPanel')}
      shortcut="toggle-crop-panel"
      onClick={toggleCropMode}
    >
      <span className="relative flex items-center justify-center">
        <Crop size={18} strokeWidth={isOpen ? 2 : 1.5} aria-hidden />
        {isCropped && (
          <span className={cn('absolute size-1', isOpen ? 'bg-stealthBomber dark:bg-arcticFox' : 'bg-current')} />
        )}
      </span>
    </SideNavButton>
  )
}
