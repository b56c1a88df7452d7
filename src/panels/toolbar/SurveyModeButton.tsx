/*
 * Draws the toolbar button that opens the survey dialog, followed by a divider. Both disappear
 * together when the selector at the end decides that the button is hidden for this user.
 */
import { useSelector } from 'react-redux'
import { debugTools } from '../../core/actionLog.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { ToolbarDivider } from '../../ui/buttons/ToolbarDivider.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { ImagesIcon } from '../survey/icons.tsx'

/** A flag can hide the button for users who signed up later. The shortcuts work for everybody. */
const SURVEY_BUTTON_CUTOFF_DATE = Date.parse('2025-08-01T00:00:00.000Z')

export function SurveyModeButton() {
  const { t } = useTranslation()
  const showModal = useShowModal()
  const isHidden = useSelector(selectIsButtonHidden)
  const label = t('toolbar.surveyMode')
  // This return has to stay below the hooks, which React needs to run in the same order on every
  // render.
  if (isHidden) return null
  return (
    <>
      <ToolbarButton
        label={label}
        tooltipText={label}
        tooltipShortcut="survey-mode"
        orientation="right"
        onClick={() => showModal({ type: 'survey-mode', viewType: 'images', trigger: 'toolbar' })}
      >
        <ImagesIcon />
      </ToolbarButton>
      <ToolbarDivider />
    </>
  )
}

/**
 * A creation date set in the debug tools wins over the one of the signed-in user. Without either,
 * the text "undefined" parses to NaN, the comparison is false and the button stays visible.
 */
const selectIsButtonHidden = (state: RootState): boolean =>
  selectIsFlagEnabled(state, 'hideSurveyModeButton') &&
  Date.parse(String(debugTools.userCreationDate ?? state.user.user?.['inserted-at'])) > SURVEY_BUTTON_CUTOFF_DATE
