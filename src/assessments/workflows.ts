import type { Workflow } from '../core/listeners.ts'
import { selectShootHighlightsFeatureOn } from './select/highlights.ts'
import { highlightsWorkflow } from './workflows/highlights.ts'
import { highlightsInvalidationWorkflow } from './workflows/highlightsInvalidation.ts'

export const assessmentWorkflows: readonly Workflow[] = [
  () => highlightsInvalidationWorkflow(selectShootHighlightsFeatureOn),
  highlightsWorkflow,
]
