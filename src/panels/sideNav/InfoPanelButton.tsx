/*
 * Opens and closes the info panel from the side navigation, with an icon that is filled while the
 * panel is open.
 */
import { useSelector } from 'react-redux'
import { selectInfoPanelOpen } from '../../images/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toggleInfoPanel } from '../../viewer/panels.ts'
import { SideNavButton } from './SideNavButton.tsx'

export function InfoPanelButton() {
  const { t } = useTranslation()
  // The button keeps no state of its own. A click asks for the toggle, and the new look arrives
  // through this selector.
  const isOpen = useSelector(selectInfoPanelOpen)
  return (
    <SideNavButton
      isOpen={isOpen}
      name={t('sidenav.tooltip.shotInfoPanel')}
      shortcut="toggle-shot-info-panel"
      onClick={() => toggleInfoPanel('click')}
    >
      <PictureWithDetailsIcon isFilled={isOpen} />
    </SideNavButton>
  )
}

/**
 * A picture above two lines of text; the fill is limited to the picture.
 */
const PictureWithDetailsIcon = ({ isFilled }: { isFilled: boolean }) => (
  <svg width="18" height="18" viewBox="0 0 18 18" fill="none" stroke="currentColor" aria-hidden="true">
    <rect x=".5" y=".5" width="17" height="10" rx="1" fill={isFilled ? 'currentColor' : 'none'} />
    <path d="M1 13.5h16M1 16.5h10" />
  </svg>
)
