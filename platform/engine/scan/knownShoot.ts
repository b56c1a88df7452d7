import { realpath } from '../../disk.ts'
import { ProjectStatus } from '../contract.ts'
import type { Project } from '../records/projects.ts'
import { inTurn } from '../turns.ts'
import type { FolderContents } from './recognise.ts'
import type { Tools } from './stage.ts'

/** What lies in the project's folder, or in one that may become it. Not while its photographs are being renamed. */
export const whatLies = (engine: Tools, project: Project, folder?: string): Promise<FolderContents> =>
  inTurn(project.id, () => lookInto(engine, project, folder))

/** For whoever has the project's turn. */
export function lookInto({ database, workshop }: Tools, project: Project, folder = project.attributes.path) {
  return workshop.beside('folderContents', { database: database.file, project: project.id, folder })
}

/** A shoot whose photographs are no longer where they were keeps all that belongs to it until they are found. */
export function countAsAway({ projects }: Tools, project: Project, status = project.attributes.status): void {
  projects.change(project, { available: false, status })
  projects.announce(project)
}

/** The shoot whose photographs lie in a folder, also when that was renamed or moved since it was read. */
export async function knownShoot(engine: Tools, folder: string): Promise<Project | undefined> {
  const { database, projects, workshop } = engine
  const isInPlace = async (project: Project) => {
    const isThere = (await whatLies(engine, project)) === 'its own'
    if (!isThere) countAsAway(engine, project)
    return isThere
  }
  const isOfFolder = ({ attributes: { path, status } }: Project) => path === folder && !(status & ProjectStatus.Failed)
  let found: Project | undefined
  for (const project of projects.list().filter(isOfFolder)) if (await isInPlace(project)) found ??= project
  if (found) return found

  for (const id of await workshop.beside('shootsIn', { database: database.file, folder })) {
    const project = projects.get(id)
    const { available, path } = project.attributes
    if (!available || !(await isInPlace(project))) return project
    if ((await realpath(path)) === (await realpath(folder))) return project // one of them is a link
  }
  return undefined
}
