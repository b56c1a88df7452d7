import type { Project } from '../records/projects.ts'
import { inTurns } from '../turns.ts'
import { resumeCopying } from './copying.ts'
import { resumeDeleting } from './deleting.ts'
import { type Kind, type Plan, plansLeft, projectsWithPlans } from './plans.ts'
import { resumeRenaming } from './renaming.ts'
import type { FileTools } from './tools.ts'

/** Finishes all plans that were interrupted, after a start of the engine and when a folder is back. */
export async function resumePlans(tools: FileTools): Promise<void> {
  await Promise.all(
    projectsWithPlans(tools.database).map(id => inTurns(tools.projects.around(id), () => resumePlansOf(tools, id))),
  )
}

/**
 * Finishes the plans of one project. Call it in the project's turn. `folder` is where its folder is now, if it has
 * moved.
 */
export async function resumePlansOf(tools: FileTools, id: string, folder?: string): Promise<void> {
  const project = tools.projects.list().find(project => project.id === id)
  for (const plan of plansLeft(tools.database, id))
    try {
      await resume[plan.kind](tools, plan, folder ?? project?.attributes.path ?? plan.folder, project)
    } catch (error) {
      console.error('Files wait for the rest of a plan:', error)
    }
}

type Resume = (tools: FileTools, plan: Plan, folder: string, project?: Project) => Promise<void>
const resume: Record<Kind, Resume> = { rename: resumeRenaming, copy: resumeCopying, delete: resumeDeleting }
