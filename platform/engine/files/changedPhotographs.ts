import { asStamp, notesOf } from '../prints/notes.ts'
import type { ImageRow } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { FileToolsAndScans } from './tools.ts'

/**
 * Returns the note of one file as text. Before another process copies the file, it checks that it is still this
 * photograph.
 */
export function stampOfFile(image: Pick<ImageRow, 'types' | 'stamp'>, type: string): string | undefined {
  const own = notesOf(image)[type]
  return own && asStamp({ [type]: own })
}

/**
 * Returns the images whose names other photographs have now. They must not be touched.
 *
 * Other programs rename photographs, so the engine calls this before it deletes, moves, renames, copies out or edits a
 * file, or writes a side file for it. It compares the pictures, so changed metadata don't matter. If it finds such an
 * image, it tells the photographer and has the folder scanned again. Then the photographer can try once more. Call it
 * in the project's turn.
 */
export async function findChanged(engine: FileToolsAndScans, project: Project, images: string[]): Promise<Set<string>> {
  const { database, fileWorker } = engine
  const where = { database: database.file, project: project.id, folder: project.attributes.path }
  const changed = new Set(await fileWorker.run('findChanged', where, images))
  if (changed.size) tellChanged(engine, project, changed.size)
  return changed
}

export function tellChanged({ events, scans }: FileToolsAndScans, project: Project, count: number): void {
  scans.lookAgain(project)
  events.send('project_files_changed', { data: { type: 'project', id: project.id, attributes: { count } } })
}
