import type { AppStore } from '../core/store.ts'
import { projectTabsWorkflow } from './tabs/workflow.ts'
import { assessmentsTimingWorkflow } from './workflows/assessmentsTiming.ts'
import { changingProjectsWorkflow } from './workflows/changingProjects.ts'
import { changingSourceWorkflow } from './workflows/changingSource.ts'
import { creatingWorkflow } from './workflows/creating.ts'
import { imagesMemoryWorkflow } from './workflows/imagesMemory.ts'
import { openingWorkflow } from './workflows/opening.ts'
import { projectPollingWorkflow } from './workflows/polling.ts'
import { scanEndsWorkflow } from './workflows/scanEnds.ts'

/** What happens after the actions of `projects/state.ts`. */
export function projectsWorkflow(store: AppStore): void {
  projectTabsWorkflow(store)
  changingProjectsWorkflow(store)
  creatingWorkflow()
  openingWorkflow()
  imagesMemoryWorkflow(store)
  changingSourceWorkflow()
  scanEndsWorkflow()
  assessmentsTimingWorkflow()
  projectPollingWorkflow()
}
