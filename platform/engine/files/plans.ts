import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Database } from '../database.ts'
import { newId } from '../projects.ts'

/**
 * What is about to be done with the photographer's files, noted before the first of them is touched. Whatever ends the
 * engine, its next start reads this and brings the work to an end, or the files back.
 */
export interface Plan<Part = unknown> {
  id: string
  kind: Kind
  project: string
  /** Of the project, when the files set out: it may be renamed, or its drive come back under another name. */
  folder: string
  step: string
  parts: Part[]
}
export type Kind = 'rename' | 'copy' | 'delete'

/** Not all of it is noted yet: nothing was done. */
const NOTING = 'noting'

/** Long plans go to the disk part by part: ratings don't wait for them. `change` is kept with the plan, or not at all. */
export async function notePlan<Part>(
  database: Database,
  given: Omit<Plan<Part>, 'id'>,
  change = () => {},
): Promise<Plan<Part>> {
  const plan = { id: newId(), ...given }
  const { id, kind, project, folder, step, parts } = plan
  const values = [id, kind, project, folder, NOTING]
  database.note(() =>
    database.run('insert into plans (id, kind, project, folder, step) values (?, ?, ?, ?, ?)', ...values),
  )
  for (const [at, part] of parts.entries()) {
    const content = JSON.stringify(part)
    database.note(() => database.run('insert into plan_parts (plan, part, content) values (?, ?, ?)', id, at, content))
    await nextTurn()
  }
  database.change(() => {
    change()
    enterStep(database, plan, step)
  })
  return plan
}

/** When this returns, the disk has it, and all that was noted before. */
export function enterStep(database: Database, plan: Plan, step: string): void {
  database.run('update plans set step = ? where id = ?', step, plan.id)
  plan.step = step
}

export function dropPlan(database: Database, { id }: Pick<Plan, 'id'>): void {
  database.run('delete from plans where id = ?', id)
}

/** The projects whose files wait for the rest of a plan, since the engine ended or a drive went. */
export function projectsWithPlans(database: Database): string[] {
  return database.all<{ project: string }>('select distinct project from plans').map(({ project }) => project)
}
/** To be read in the project's turn: then none of them is under way. */
export function plansLeft(database: Database, project: string): Plan[] {
  database.run('delete from plans where project = ? and step = ?', project, NOTING)
  return database
    .all<Omit<Plan, 'parts'>>('select * from plans where project = ? order by rowid', project)
    .map(plan => {
      const parts = database.all<{ content: string }>(
        'select content from plan_parts where plan = ? order by part',
        plan.id,
      )
      return { ...plan, parts: parts.map(({ content }) => JSON.parse(content)) }
    })
}
