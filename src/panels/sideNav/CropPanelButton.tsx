import { Crop } from 'lucide-react'
import { useSelector } from 'react-redux'
import { selectCropPanelOpen } from '../../images/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toggleCropMode } from '../crop/commands.ts'
import { SideNavButton } from './SideNavButton.tsx'

export function CropPanelButton() {
  const { t } = useTranslation()
  const isOpen = useSelector(selectCropPanelOpen)
  return (
    <SideNavButton
      isOpen={isOpen}
      name={t('sidenav.tooltip.cropPanel')}
      shortcut="toggle-crop-panel"
      onClick={toggleCropMode}
    >
      <Crop size={18} strokeWidth={isOpen ? 2 : 1.5} aria-hidden />
    </SideNavButton>
  )
}
