/*
 * Maps the two survey commands to actions that open the same modal with a different view type,
 * passing on what triggered them.
 */
import type { CommandAction } from '../../commands/model/table.ts'
import type { Trigger } from '../../commands/runCommand.ts'
import { appStore } from '../../core/store.ts'
import { showModal } from '../../ui/modal/state.ts'
import type { SurveyViewType } from './model/surveyLayout.ts'

/**
 * Takes the view type first and returns the handler, which discards the result of the dispatch.
 */
const survey = (viewType: SurveyViewType) => (trigger: Trigger) =>
  void appStore.dispatch(showModal({ type: 'survey-mode', viewType, trigger }))

export const surveyCommands: Partial<Record<CommandAction, (trigger: Trigger) => void>> = {
  SURVEY_MODE: survey('images'),
  SURVEY_MODE_WITH_FACES: survey('faces'),
}
