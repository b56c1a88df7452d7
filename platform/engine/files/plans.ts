import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Database } from '../records/database.ts'
import { liesIn } from '../records/images.ts'
import { newId } from '../records/projects.ts'

/**
 * What is about to be done with the photographer's files, noted before the first of them is touched. Whatever ends the
 * engine, its next start reads this and brings the work to an end, or the files back. Long plans have many parts: they go
 * to the disk one by one, so that ratings don't wait.
 */
export interface Plan {
  id: string
  kind: Kind
  project: string
  /** Of the project, when the files set out: it may be renamed, or its drive come back under another name. */
  folder: string
  step: string
}
export type Kind = 'rename' | 'copy' | 'delete'

/** Not all of it is noted yet: nothing was done. */
const NOTING = 'noting'

export function beginPlan(database: Database, kind: Kind, project: string, folder: string): Plan {
  const plan = { id: newId(), kind, project, folder, step: NOTING }
  const values = [plan.id, kind, project, folder, NOTING]
  database.note(() =>
    database.run('insert into plans (id, kind, project, folder, step) values (?, ?, ?, ?, ?)', ...values),
  )
  return plan
}

/** Each is JSON. They replace those that it had. */
export async function keepParts(database: Database, { id }: Plan, parts: string[]): Promise<void> {
  database.note(() => database.run('delete from plan_parts where plan = ?', id))
  for (const [at, part] of parts.entries()) {
    database.note(() => database.run('insert into plan_parts (plan, part, content) values (?, ?, ?)', id, at, part))
    await nextTurn()
  }
}

/** One at a time: together they can be long. */
export function* partsOf<Part>(database: Database, { id }: Plan): Generator<Part> {
  const read = (at: number) =>
    database.get<{ content: string }>('select content from plan_parts where plan = ? and part = ?', id, at)
  for (let at = 0, part = read(0); part; part = read(++at)) yield JSON.parse(part.content)
}

/** When this returns, the disk has it, with all that was noted before and with what `change` does. */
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

/** The projects whose files wait for the rest of a plan, since the engine ended or a drive went. */
export function projectsWithPlans(database: Database): string[] {
  return database.all<{ project: string }>('select distinct project from plans').map(({ project }) => project)
}
/** Those of one folder, or of one in it or around it: also of a shoot that has left the list meanwhile. */
export function projectsWithPlansAt(database: Database, folder: string): string[] {
  return database
    .all<{ project: string; folder: string }>('select distinct project, folder from plans')
    .flatMap(plan => (liesIn(plan.folder, folder) || liesIn(folder, plan.folder) ? plan.project : []))
}
export function isBeingDeleted(database: Database, project: string): boolean {
  return !!database.get("select 1 from plans where project = ? and kind = 'delete'", project)
}
/** To be read in the project's turn: then none of them is under way. */
export function plansLeft(database: Database, project: string): Plan[] {
  database.run('delete from plans where project = ? and step = ?', project, NOTING)
  return database.all('select * from plans where project = ? order by rowid', project)
}
