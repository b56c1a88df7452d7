import { ProjectStatus, SCAN_PROBLEMS } from '../contract.ts'
import type { ImageRow } from '../images.ts'
import { newId } from '../projects.ts'
import { guessCaptureOrder } from './captureOrder.ts'
import { listShots } from './folder.ts'
import { inSlices, type Scan, stages } from './stage.ts'

/**
 * Lists the folder. Known images keep all that belongs to them; those whose files have gone leave the list, but are
 * remembered until the files return. False: there is nothing to scan.
 */
export async function discover({ engine, project, signal }: Scan, formerStatus: number): Promise<boolean> {
  const { database, projects } = engine
  const { shots, unreadable } = await listShots(project.attributes.path, signal)
  for (const folder of unreadable) console.warn(`A folder cannot be read: ${project.attributes.path}/${folder}`)
  const places = await guessCaptureOrder(project.attributes.path, shots)
  const known = database.all<Pick<ImageRow, 'id' | 'path' | 'types' | 'gone' | 'place'>>(
    'select id, path, types, gone, place from images where project = ?',
    project.id,
  )
  if (!shots.length && known.length) {
    projects.change(project, { available: false, status: formerStatus })
    projects.announce(project)
    return false
  }
  if (!shots.length) {
    projects.change(project, { status: ProjectStatus.Failed })
    projects.announce(project, SCAN_PROBLEMS.nothingFound)
    return false
  }

  const left = new Map(known.map(image => [image.path, image]))
  const changes: (() => void)[] = []
  for (const { path, types: list } of shots) {
    const image = left.get(path)
    const types = JSON.stringify(list)
    const place = places.get(path)!
    left.delete(path)
    if (!image)
      changes.push(() =>
        database.run(
          'insert into images (id, project, path, types, place) values (?, ?, ?, ?, ?)',
          newId(),
          project.id,
          path,
          types,
          place,
        ),
      )
    else if (image.gone || image.types !== types || image.place !== place)
      changes.push(() =>
        database.run('update images set gone = 0, types = ?, place = ? where id = ?', types, place, image.id),
      )
  }
  let count = shots.length
  for (const { id, path, gone } of left.values()) {
    if (gone) continue
    if (unreadable.some(folder => path.startsWith(folder))) count++
    else changes.push(() => database.run('update images set gone = 1 where id = ?', id))
  }
  if (changes.length) database.run('update projects set grouped = 0 where id = ?', project.id)
  await inSlices(changes, signal, slice =>
    database.note(() => {
      for (const change of slice) change()
    }),
  )

  const counters = stages.flatMap(stage => [
    [`${stage}_processed`, 0],
    [`${stage}_total`, count],
  ])
  projects.change(project, {
    ...Object.fromEntries(counters),
    asset_count: count,
    available: true,
    status: ProjectStatus.Discovered,
  })
  projects.announce(project)
  return true
}
