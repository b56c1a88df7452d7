import { getFlagVariant } from '../clients/flags/flags.ts'
import {
  parseFlagPayload,
  shootTypeConfirmationPromptCapSchema,
  shootTypeInfoPanelSchema,
} from '../clients/flags/payloads.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { persistedFlag, persistedList, persistedValue } from '../core/persistedValue.ts'
import { appStore } from '../core/store.ts'
import { requestTailorPrompt } from '../guidance/shootTypePrompts.ts'
import { setInfoPanelOpen } from '../images/viewer.ts'
import { shootTypeCategoryOf } from '../projects/model/shootTypes.ts'
import { selectProjectById, selectProjectUi } from '../projects/select.ts'
import { showShootTypePrompt } from '../projects/shootTypePrompt.ts'

const askedProjects = persistedList<string>('shoot-type-confirmation-prompt-shown-project-ids')
/** How often the photographer was asked about each type of shoot. */
const countsByType = persistedValue('shoot-type-confirmation-prompt-counts-by-type', readShootTypePromptCounts)

function readShootTypePromptCounts(text: string | null): Record<string, number> {
  try {
    const stored: unknown = JSON.parse(text ?? '')
    if (!stored || typeof stored !== 'object' || Array.isArray(stored)) return {}
    return Object.fromEntries(Object.entries(stored).filter(([, count]) => Number.isFinite(count)))
  } catch {
    return {}
  }
}

/** Whether the photographer was asked often enough. Nobody wants to be asked about the tenth wedding. */
function isShootTypePromptCapReached(shootType: string): boolean {
  const cap = parseFlagPayload(
    shootTypeConfirmationPromptCapSchema,
    getFlagVariant('shootTypeConfirmationPromptCap').payload,
  )
  return (countsByType.get()[shootTypeCategoryOf(shootType)] ?? 0) >= cap
}

/** Asks whether the engine has detected the right type of shoot, once per project. */
export function askForShootType(projectId: string): void {
  const state = appStore.getState()
  const { shootType, shootTypeConfidence: confidence = null } = selectProjectById(state, projectId) ?? {}
  if (!shootType || shootType === 'unknown' || selectProjectUi(state, projectId)?.hasBeenAskedForShootType) return
  if (askedProjects.get().includes(projectId) || isShootTypePromptCapReached(shootType))
    trackAnalyticsEvent({
      topic: 'shoot_type_prompt_suppressed',
      data: { project_id: projectId, detected_type: shootType, confidence },
    })
  else appStore.dispatch(showShootTypePrompt(projectId))
}

/** Remembers that the question was shown. */
export function noteShootTypePromptShown(projectId: string, shootType: string): void {
  if (askedProjects.get().includes(projectId)) return
  askedProjects.set(asked => [...asked, projectId])
  const category = shootTypeCategoryOf(shootType)
  countsByType.set(counts => ({ ...counts, [category]: (counts[category] ?? 0) + 1 }))
}

const hasShownInfoPanel = persistedFlag('shoot-type-info-panel-shown-once')

/**
 * Shows where to correct the type of shoot. After the first time this happens only if the experiment says so. Returns
 * whether it did.
 */
export function showShootTypeCorrection(): boolean {
  const { feature_enabled: isOn, payload } = getFlagVariant('shootTypeInfoPanelBehaviourExperiment')
  const isAlways = isOn && parseFlagPayload(shootTypeInfoPanelSchema, payload).infoPanel === 'every_time'
  if (hasShownInfoPanel.get() && !isAlways) return false
  hasShownInfoPanel.set(true)
  appStore.dispatch(setInfoPanelOpen(true))
  requestTailorPrompt('correction')
  return true
}
