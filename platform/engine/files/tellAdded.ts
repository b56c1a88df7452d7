import { asAsset, asScene, findImage } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { FileTools } from './tools.ts'

/** Tells pages which images are new on the list of a shoot. Copies and images that came back have scenes already. */
export function tellAdded(
  { database, events }: Pick<FileTools, 'database' | 'events'>,
  { id: project, attributes }: Project,
  ids: string[],
): void {
  const relationships = { project: { data: { type: 'project', id: project } } }
  for (const id of ids) {
    const image = findImage(database, id)
    if (!image || image.gone) continue // it was deleted meanwhile
    events.send('project_asset_added', {
      data: { ...asAsset(image, attributes.path), relationships },
      included: [asScene(image) ?? []].flat(),
    })
  }
}
