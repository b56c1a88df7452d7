import { type Facts, isSameFile, isUntouched, maybeWrittenInto, notedIn, stampFrom } from '../../stamp.ts'
import { isToldInside } from '../contract.ts'
import type { Engine } from '../engine.ts'
import type { ImageRow } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import { isPhotograph } from '../scan/folder.ts'
import { asFailure, type Failure } from './problems.ts'

/**
 * Which photograph lies there now? Other programs give names to other photographs, and save them anew. So before a file of
 * the photographer is deleted, moved, renamed, copied out, edited or given a side file, it is compared with what was read
 * of it. Where it differs nothing is done.
 */
export type AsRead = Pick<ImageRow, 'types' | 'stamp'>

/** Of one that nobody has read yet, nothing is known. Other disks have rounded the times of copies. */
export function isAsRead({ types, stamp }: AsRead, type: string, facts: Facts, isCopy = false): boolean {
  if (!stamp) return true
  const isSame = !isCopy ? isUntouched : isToldInside(type) ? maybeWrittenInto : isSameFile
  return (notedOf({ types, stamp }, type) ?? notedIn(stamp)).some(own => !own || isSame(own, facts))
}

export function stampAsRead(image: AsRead, type: string): string | undefined {
  const [own] = notedOf(image, type) ?? []
  return own && stampFrom([own])
}

/** Nothing where nobody knows which of the photographs it is: others may have come to them since. */
function notedOf({ types, stamp }: AsRead, type: string): [Facts | undefined] | undefined {
  const noted = notedIn(stamp ?? '')
  const read = (JSON.parse(types) as string[]).filter(isPhotograph)
  const at = read.length === noted.length ? read.indexOf(type) : -1
  return at < 0 ? undefined : [noted[at]]
}

export class ChangedPhotograph extends Error {
  readonly code = 'ECHANGED'
  override message = 'Another program has changed this photograph, or given its name to another one'
}
export const CHANGED: Failure = asFailure(new ChangedPhotograph())

/**
 * The images that may not be touched, as others lie under their names. The photographer is told, and the folder looked at
 * again: after that it can be tried once more. For whoever has the project's turn.
 */
export async function findChanged(engine: Engine, project: Project, images: string[]): Promise<Set<string>> {
  const { database, hand } = engine
  const where = { database: database.file, project: project.id, folder: project.attributes.path }
  const changed = new Set(await hand.run('findChanged', where, images))
  if (changed.size) tellChanged(engine, project, changed.size)
  return changed
}

export function tellChanged({ events, scans }: Engine, project: Project, count: number): void {
  scans.lookAgain(project)
  events.send('project_files_changed', { data: { type: 'project', id: project.id, attributes: { count } } })
}
