/*
 * Gathers the onboarding workflows, and the function that provides the tools, into one read-only
 * list, so that they can be imported and started together.
 */
import type { Workflow } from '../core/listeners.ts'
import { checklistTaskListener } from './checklist/workflow.ts'
import { feedbackWorkflow } from './feedback/workflow.ts'
import { filmWorkflow } from './film/workflow.ts'
import { firstStartWorkflow } from './firstStart/workflow.ts'
import { provideOnboardingTools } from './tools.ts'

export const onboardingWorkflows: readonly Workflow[] = [
  firstStartWorkflow,
  checklistTaskListener,
  filmWorkflow,
  feedbackWorkflow,
  provideOnboardingTools,
]
