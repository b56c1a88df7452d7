import type { Workflow } from '../core/listeners.ts'
import { projectTabsWorkflow } from './tabs/workflow.ts'
import { assessmentsTimingWorkflow } from './workflows/assessmentsTiming.ts'
import { changingProjectsWorkflow } from './workflows/changingProjects.ts'
import { changingSourceWorkflow } from './workflows/changingSource.ts'
import { creatingWorkflow } from './workflows/creating.ts'
import { imagesMemoryWorkflow } from './workflows/imagesMemory.ts'
import { ingestEndsWorkflow } from './workflows/ingestEnds.ts'
import { openProjectImagesWorkflow } from './workflows/opening.ts'
import { projectPollingWorkflow } from './workflows/polling.ts'
import { scanEndsWorkflow } from './workflows/scanEnds.ts'
import { viewMemoryWorkflow } from './workflows/viewMemory.ts'

/** The workflows for the actions in `projects/state.ts`, and for what is remembered of each shoot. */
export const homeWorkflows: readonly Workflow[] = [
  viewMemoryWorkflow,
  projectTabsWorkflow,
  changingProjectsWorkflow,
  creatingWorkflow,
  openProjectImagesWorkflow,
  imagesMemoryWorkflow,
  ingestEndsWorkflow,
  changingSourceWorkflow,
  scanEndsWorkflow,
  assessmentsTimingWorkflow,
  projectPollingWorkflow,
]
