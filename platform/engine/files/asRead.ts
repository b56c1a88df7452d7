import { asStamp, notesOf } from '../prints/notes.ts'
import type { ImageRow } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { FileToolsAndScans } from './tools.ts'

/** What is known of one of its files, for whoever takes it elsewhere. */
export function stampAsRead(image: Pick<ImageRow, 'types' | 'stamp'>, type: string): string | undefined {
  const own = notesOf(image)[type]
  return own && asStamp({ [type]: own })
}

/**
 * Which photograph lies there now? Other programs give names to other photographs. So before a file of the photographer is
 * deleted, moved, renamed, copied out, edited or given a side file, its print is compared with those that are known. Where
 * another one lies nothing is done; what was written into it meanwhile hinders nothing.
 *
 * Gives the images that may not be touched, as others lie under their names. The photographer is told, and the folder looked at
 * again: after that it can be tried once more. For whoever has the project's turn.
 */
export async function findChanged(engine: FileToolsAndScans, project: Project, images: string[]): Promise<Set<string>> {
  const { database, hand } = engine
  const where = { database: database.file, project: project.id, folder: project.attributes.path }
  const changed = new Set(await hand.run('findChanged', where, images))
  if (changed.size) tellChanged(engine, project, changed.size)
  return changed
}

export function tellChanged({ events, scans }: FileToolsAndScans, project: Project, count: number): void {
  scans.lookAgain(project)
  events.send('project_files_changed', { data: { type: 'project', id: project.id, attributes: { count } } })
}
