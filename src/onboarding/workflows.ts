import type { Workflow } from '../core/listeners.ts'
import { firstStartWorkflow } from './firstStart/workflow.ts'

export const onboardingWorkflows: readonly Workflow[] = [firstStartWorkflow]
