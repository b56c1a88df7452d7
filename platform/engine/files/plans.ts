import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Database } from '../records/database.ts'
import { liesIn } from '../records/images.ts'
import { newId } from '../records/projects.ts'

/**
 * What the engine is about to do with the photographer's files. It is saved before the first file is touched. If the
 * engine ends in the middle, its next start finishes the work or undoes it. Long plans are saved in parts, so that
 * ratings don't have to wait for them.
 */
export interface Plan {
  id: string
  kind: Kind
  project: string
  /** The project's folder when the plan was made. It may be renamed later, or its drive may get another name. */
  folder: string
  step: string
}
export type Kind = 'rename' | 'copy' | 'delete'

/** The step of a plan that is not saved completely yet: no file was touched. */
const NOTING = 'noting'

export function beginPlan(database: Database, kind: Kind, project: string, folder: string): Plan {
  const plan = { id: newId(), kind, project, folder, step: NOTING }
  const values = [plan.id, kind, project, folder, NOTING]
  database.note(() =>
    database.run('insert into plans (id, kind, project, folder, step) values (?, ?, ?, ?, ?)', ...values),
  )
  return plan
}

/** Saves the parts of a plan, each as JSON. */
export async function keepParts(database: Database, { id }: Plan, parts: string[]): Promise<void> {
  for (const [at, part] of parts.entries()) {
    database.note(() => database.run('insert into plan_parts (plan, part, content) values (?, ?, ?)', id, at, part))
    await nextTurn()
  }
}

/** Reads the parts of a plan one at a time, because all of them together can be large. */
export function* partsOf<Part>(database: Database, { id }: Plan): Generator<Part> {
  const read = (at: number) =>
    database.get<{ content: string }>('select content from plan_parts where plan = ? and part = ?', id, at)
  for (let at = 0, part = read(0); part; part = read(++at)) yield JSON.parse(part.content)
}

/**
 * Saves the step that a plan has reached, with the changes of `change`. When this returns, all of it is safely on the
 * disk.
 */
export function enterStep(database: Database, plan: Plan, step: string, change = () => {}): void {
  database.change(() => {
    change()
    database.run('update plans set step = ? where id = ?', step, plan.id)
  })
  plan.step = step
}

export function dropPlan(database: Database, { id }: Plan): void {
  database.run('delete from plans where id = ?', id)
}

/** Returns the projects with unfinished plans: the engine ended, or a drive was removed. */
export function projectsWithPlans(database: Database): string[] {
  return database.all<{ project: string }>('select distinct project from plans').map(({ project }) => project)
}
/**
 * Returns the projects with unfinished plans for this folder, a folder in it or one around it. Shoots that were taken
 * off the list are included.
 */
export function projectsWithPlansAt(database: Database, folder: string): string[] {
  return database
    .all<{ project: string; folder: string }>('select distinct project, folder from plans')
    .flatMap(plan => (liesIn(plan.folder, folder) || liesIn(folder, plan.folder) ? plan.project : []))
}
/** Returns the unfinished plans of a project. Call it in the project's turn, when none of them is being carried out. */
export function plansLeft(database: Database, project: string): Plan[] {
  database.run('delete from plans where project = ? and step = ?', project, NOTING)
  return database.all('select * from plans where project = ? order by rowid', project)
}
