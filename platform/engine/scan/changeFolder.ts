import { listShots } from '../folders/photographs.ts'
import { fullPath, type ImageRow, pathBelow } from '../records/images.ts'
import { redirectIngests } from '../records/ingests.ts'
import type { Project } from '../records/projects.ts'
import type { Tools } from './stage.ts'

/**
 * The project gets another folder. Images whose files lie in it keep what belongs to them: found where they were
 * (the folder is now the parent, or a subfolder), else at the same place below the new folder (it was moved or copied).
 */
export async function changeFolder(engine: Pick<Tools, 'database' | 'projects'>, project: Project, folder: string) {
  const { database, projects } = engine
  const former = project.attributes.path
  const lying = (await listShots(folder)).shots.map(shot => shot.path)
  const free = new Set(lying)
  const images = database
    .all<Pick<ImageRow, 'id' | 'path'>>('select id, path from images where project = ?', project.id)
    .map(({ id, path }) => ({ id, former: path, path: pathBelow(folder, fullPath(former, path)) }))
  const stayed = new Set(images.filter(image => free.delete(image.path)))
  for (const image of images) if (!stayed.has(image) && free.delete(image.former)) image.path = image.former
  database.change(() => {
    for (const { id, path } of images) database.run('update images set path = ? where id = ?', path, id)
    redirectIngests(database, project.id, { former, folder, lying })
    projects.change(project, { path: folder })
  })
}
