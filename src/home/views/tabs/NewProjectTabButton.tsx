/*
 * Draws the plus button after the tabs, which opens a draft project and reports the tab bar as the
 * trigger. Tooltip and aria-label use the same message, so both always say the same.
 */
import { Plus } from 'lucide-react'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { openDraftProject } from '../../tabs/open.ts'

/**
 * Stopping the double click keeps it from elements around the button; the single clicks still
 * reach openDraftProject.
 */
export function NewProjectTabButton() {
  const { t } = useTranslation()
  return (
    <Tooltip
      text={<Message id="tabBar.newTab.tooltip.newProject" />}
      shortcut="new-project"
      hideOnClick
      className="ml-1 h-[34px] shrink-0 items-center"
    >
      <button
        type="button"
        aria-label={t('tabBar.newTab.tooltip.newProject')}
        data-testid="create-new-project-toolbar"
        onClick={() => openDraftProject({ trigger: 'tab_bar_add_project_button_click' })}
        onDoubleClick={event => event.stopPropagation()}
        className="grid size-[22px] place-items-center rounded-3 hover:bg-black/10 dark:hover:bg-white/15"
      >
        <Plus size={14} aria-hidden />
      </button>
    </Tooltip>
  )
}
