/*
 * Opens and closes the close-ups panel from the side navigation, and is available when the active
 * photograph has faces or the panel is already open.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { hasFaces, selectActiveImage, selectCloseUpsPanelOpen } from '../../images/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toggleInMode } from '../closeUps/commands.ts'
import { SideNavButton } from './SideNavButton.tsx'

export function CloseUpsButton() {
  const { t } = useTranslation()
  const isOpen = useSelector(selectCloseUpsPanelOpen)
  // Without an active photograph this is false, so the button is disabled unless the panel is
  // open. The selector returns a boolean, so changes to the photograph that leave the answer alone
  // cause no render through it.
  const isSearched = useSelector((state: RootState) => {
    const image = selectActiveImage(state)
    return !!image && hasFaces(image)
  })
  return (
    <SideNavButton
      isOpen={isOpen}
      disabled={!isSearched && !isOpen} // no faces are known yet, but an open panel can always be closed
      name={t('sidenav.tooltip.closeUpsPanelButton')}
      shortcut="toggle-face-panel"
      onClick={() => toggleInMode('elements', 'click')}
    >
      <FacesIcon isFilled={isOpen} />
    </SideNavButton>
  )
}

/**
 * A frame divided into two halves with a head and shoulders in each. Just the heads are filled
 * when the panel is open.
 */
const FacesIcon = ({ isFilled }: { isFilled: boolean }) => (
  <svg width="18" height="18" viewBox="0 0 18 18" fill="none" stroke="currentColor" aria-hidden="true">
    <rect x=".5" y=".5" width="17" height="17" rx="1" />
    <path d="M.5 9h17" />
    <circle cx="9" cy="4" r="1.700" fill={isFilled ? 'currentColor' : 'none'} />
    <path d="M5.500 9q0-2.800 3.500-2.800T12.500 9M5.500 17.500q0-2.800 3.500-2.800t3.500 2.800" />
    <circle cx="9" cy="12.500" r="1.700" fill={isFilled ? 'currentColor' : 'none'} />
  </svg>
)
