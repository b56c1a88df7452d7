/*
 * Gathers the workflows of this area; the wrapper delays registering the invalidation listener
 * until the workflow is called and supplies its condition.
 */
import type { Workflow } from '../core/listeners.ts'
import { selectShootHighlightsFeatureOn } from './select/highlights.ts'
import { highlightsWorkflow } from './workflows/highlights.ts'
import { shootHighlightsInvalidationListener } from './workflows/highlightsInvalidation.ts'

export const assessmentWorkflows: readonly Workflow[] = [
  () => shootHighlightsInvalidationListener(selectShootHighlightsFeatureOn),
  highlightsWorkflow,
]
