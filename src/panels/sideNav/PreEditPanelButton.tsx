/*
 * Offers the pre-edit panel in the side navigation behind a feature flag, with a beta badge below
 * the button. The icon reflects two independent facts: whether the panel is open and whether the
 * active photograph has a style.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { selectPreEditPanelOpen } from '../../images/select.ts'
import { selectActiveImageStyleId } from '../../styles/select.ts'
import { PreEditPresetIcon } from '../../styles/views/presetIcons.tsx'
import { BetaBadge } from '../../ui/layout/sections.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { togglePreEditPanel } from '../../viewer/panels.ts'
import { SideNavButton } from './SideNavButton.tsx'

export function PreEditPanelButton() {
  const { t } = useTranslation()
  const isOffered = useSelector((state: RootState) => selectIsFlagEnabled(state, 'prototypePreEditPanel'))
  const panelOpen = useSelector(selectPreEditPanelOpen)
  // Just the presence of a style id matters here, so changing from one style to another leaves the
  // icon as it is.
  const presetActive = !!useSelector(selectActiveImageStyleId)
  // This return has to stay below the selectors, because hooks must run in the same order when the
  // flag changes.
  if (!isOffered) return null
  return (
    <div className="flex flex-col items-center">
      <SideNavButton
        isOpen={panelOpen}
        name={t('sidenav.tooltip.preEditPanel')}
        shortcut="toggle-pre-edit-panel"
        testId="pre-edit-panel-button"
        onClick={() => togglePreEditPanel('click')}
      >
        <PreEditPresetIcon panelOpen={panelOpen} presetActive={presetActive} />
      </SideNavButton>
      <BetaBadge className="px-1 py-px" />
    </div>
  )
}
