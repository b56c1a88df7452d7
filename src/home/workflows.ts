import type { AppStore } from '../core/store.ts'
import { assessmentsTimingWorkflow } from './assessmentsTiming.ts'
import { changingProjectsWorkflow } from './changingProjects.ts'
import { changingSourceWorkflow } from './changingSource.ts'
import { creatingWorkflow } from './creating.ts'
import { imagesMemoryWorkflow } from './imagesMemory.ts'
import { openingWorkflow } from './opening.ts'
import { projectPollingWorkflow } from './polling.ts'
import { scanEndsWorkflow } from './scanEnds.ts'
import { projectTabsWorkflow } from './tabs/workflow.ts'

/** What happens after the actions of `projects/state.ts`. */
export function projectsWorkflow(store: AppStore): void {
  projectTabsWorkflow(store)
  changingProjectsWorkflow()
  creatingWorkflow()
  openingWorkflow()
  imagesMemoryWorkflow(store)
  changingSourceWorkflow()
  scanEndsWorkflow()
  assessmentsTimingWorkflow()
  projectPollingWorkflow()
}
