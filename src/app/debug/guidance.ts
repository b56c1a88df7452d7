import { isFeatureEnabled } from '../../clients/flags/flags.ts'
import { appStore } from '../../core/store.ts'
import { ALL_PROMPT_TYPES, type PromptType } from '../../guidance/model/promptTypes.ts'
import { allPromptManagers, type PromptRequest, type PromptRequestOptions } from '../../guidance/promptManager.ts'
import { disablePrompts, forgetPromptShown } from '../../guidance/promptTracking.ts'
import { resetAllPrompts } from '../../guidance/resetAllPrompts.ts'
import { prepareEditOptOutVideo } from '../../home/offerPresetTraining.ts'
import { FEEDBACK_QUESTION_IDS } from '../../onboarding/feedback/questions.ts'
import { shownQuestion } from '../../onboarding/feedback/shownQuestion.ts'
import { showShootTypePrompt } from '../../projects/shootTypePrompt.ts'
import { projectShootTypeDetected } from '../../projects/state.ts'
import { stepWithArrows } from './stepWithArrows.ts'

function showPrompt(wanted: string | PromptRequest, options?: PromptRequestOptions): void {
  const request = typeof wanted === 'string' ? ({ type: wanted } as PromptRequest) : wanted
  if (!ALL_PROMPT_TYPES.includes(request.type as PromptType)) {
    console.log('Valid prompt types:', [...ALL_PROMPT_TYPES].sort())
    return
  }
  forgetPromptShown(request.type)
  for (const manager of allPromptManagers()) manager.requestPromptWithData(request, options)
}

export const guidanceTools = {
  showPrompt,
  resetPrompts: resetAllPrompts,
  setPromptsDisabled: (isDisabled: boolean) => disablePrompts.set(isDisabled),
  /** Shows the prompts one by one. The arrow keys move between them. */
  cyclePrompts() {
    resetAllPrompts()
    stepWithArrows(ALL_PROMPT_TYPES, type => {
      console.log('Showing prompt:', type)
      for (const manager of allPromptManagers()) manager.reset()
      showPrompt(type, { ignoreCooldown: true, showUntilExplicitlyClosed: true })
    })
  },
  prepareEditOptOutVideo,
  /** Shows the questions one by one. The arrow keys move between them. */
  cycleFeedback: () => stepWithArrows(FEEDBACK_QUESTION_IDS, shownQuestion.set),
  showShootTypePrompt(shootType = 'wedding') {
    const projectId = appStore.getState().projects.activeProjectId
    if (!projectId)
      return console.warn("dt.showShootTypePrompt: open a project first - there's no active project to prompt for.")
    if (!isFeatureEnabled('shootTypeDetection'))
      console.warn("dt.showShootTypePrompt: the 'shootTypeDetection' flag is off, so the prompt won't render.")
    appStore.dispatch(projectShootTypeDetected({ projectId, shootType, shootTypeConfidence: 0.9 }))
    appStore.dispatch(showShootTypePrompt(projectId))
  },
}
