/*
 * Lists the project workflows, functions that register their listeners when they are called.
 */
import type { Workflow } from '../core/listeners.ts'
import { cloudTimingListener } from './workflows/cloudTiming.ts'
import { progressWorkflow } from './workflows/progress.ts'

export const projectWorkflows: readonly Workflow[] = [cloudTimingListener, progressWorkflow]
