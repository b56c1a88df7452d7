import { setTimeout as sleep } from 'node:timers/promises'
import { realpath } from '../../disk.ts'
import { ProjectStatus } from '../contract.ts'
import { driveOf } from '../drives/mounts.ts'
import type { Project } from '../records/projects.ts'
import { inTurn } from '../turns.ts'
import type { FolderContents } from './recognise.ts'
import type { Tools } from './stage.ts'

/**
 * Returns whose photographs are in the project's folder, or in one that may become it. Waits for the project's turn,
 * because its photographs may be being renamed.
 */
export const folderContentsOf = (engine: Tools, project: Project, folder?: string): Promise<FolderContents> =>
  inTurn(project.id, () => folderContentsInTurn(engine, project, folder))

/** Does the same for callers that already have the project's turn. */
export function folderContentsInTurn(
  { database, workshop }: Tools,
  project: Project,
  folder = project.attributes.path,
) {
  return workshop.beside('folderContents', { database: database.file, project: project.id, folder })
}

/**
 * Marks a shoot as away, because its photographs are no longer in its folder. It keeps all stars until they are found.
 */
export function markAsAway({ projects }: Tools, project: Project, status = project.attributes.status): void {
  projects.change(project, { available: false, status })
  projects.announce(project)
}

/**
 * Returns the shoot whose photographs are in a folder, even if the folder was renamed or moved. Cards and import
 * folders have the same path for every shoot, so the photographs decide which project a folder opens. For new
 * photographs there is none: they get a project of their own, and the former shoot waits for its photographs.
 */
export async function knownShoot(engine: Tools, folder: string): Promise<Project | undefined> {
  const { database, projects, workshop } = engine
  const isInPlace = async (project: Project) => {
    const isThere = (await folderContentsOf(engine, project)) === 'its own'
    if (!isThere) markAsAway(engine, project)
    return isThere
  }
  const candidates = projects.list().filter(({ attributes }) => !(attributes.status & ProjectStatus.Failed))
  let found: Project | undefined
  for (const project of candidates.filter(({ attributes }) => attributes.path === folder))
    if (await isInPlace(project)) found ??= project
  if (found) return found
  for (const project of await leadingTo(folder, candidates)) if (await isInPlace(project)) return project

  for (const id of await workshop.beside('shootsIn', { database: database.file, folder })) {
    const project = projects.get(id)
    if (!project.attributes.available || !(await isInPlace(project))) return project
  }
  return undefined
}

const DRIVES_ANSWER_WITHIN_MS = 2000

/**
 * Returns the projects whose paths lead to a folder by a link or, on many disks, in other capitals. Only asks drives that
 * were there a moment ago and may have such a path, and does not wait for one that hangs.
 */
async function leadingTo(folder: string, projects: Project[]): Promise<Project[]> {
  const late = sleep(DRIVES_ANSWER_WITHIN_MS, undefined, { ref: false })
  const realPathOf = (path: string) => Promise.race([realpath(path).catch(() => undefined), late])
  const real = await realPathOf(folder)
  if (real === undefined) return []
  const drives = [undefined, driveOf(folder), driveOf(real)]
  const isOnNetwork = real.startsWith('\\\\') // on Windows, any letter may stand for a network drive
  const there = projects.filter(
    ({ attributes }) => attributes.available && (isOnNetwork || drives.includes(driveOf(attributes.path))),
  )
  const paths = await Promise.all(there.map(({ attributes }) => realPathOf(attributes.path)))
  return there.filter((_, at) => paths[at] === real)
}
