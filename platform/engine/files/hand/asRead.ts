import { stat } from '../../../disk.ts'
import { snapshot } from '../../records/database.ts'
import { filesAt, fullPath, type ImageRow } from '../../records/images.ts'
import { isPhotograph } from '../../scan/folder.ts'
import { isAsRead } from '../asRead.ts'
import { atOnce } from './atOnce.ts'
import { onDisk } from './onDisk.ts'

type Known = Pick<ImageRow, 'id' | 'path' | 'types' | 'stamp'>
type Where = Record<'database' | 'project' | 'folder', string>

/** Those under whose names other files lie than were read; not those that have gone. */
export async function findChanged({ database, project, folder }: Where, ids: string[]): Promise<string[]> {
  const images = [
    ...snapshot<Known & { hasTwin: number }>(
      database,
      `select images.id, images.path, types, stamp,
          exists (select 1 from images as twin
            where twin.stamp = images.stamp and twin.project = images.project and twin.id <> images.id and gone = 0) as hasTwin
        from json_each(?) as wanted cross join images on images.id = wanted.value`,
      JSON.stringify(ids),
    ),
  ]
  const changed = await changedAmong(folder, images)
  const twins = images.filter(({ id, hasTwin }) => hasTwin && !changed.has(id))
  if (!twins.length) return [...changed]
  // Uncompressed frames of a burst have one size and time: when names move on, another photograph gets that of the last one.
  const bursts = [
    ...snapshot<Known>(
      database,
      `select id, path, types, stamp from images
        where stamp in (select value from json_each(?)) and project = ? and gone = 0`,
      JSON.stringify([...new Set(twins.map(({ stamp }) => stamp))]),
      project,
    ),
  ]
  const others = await changedAmong(folder, bursts)
  const moved = new Set(bursts.flatMap(({ id, stamp }) => (others.has(id) ? stamp : [])))
  for (const { id, stamp } of twins) if (stamp && moved.has(stamp)) changed.add(id)
  return [...changed]
}

async function changedAmong(folder: string, images: Known[]): Promise<Set<string>> {
  const lying = onDisk()
  const changed = new Set<string>()
  await atOnce(images, async image => {
    const types = (await lying(fullPath(folder, image.path))).types.filter(isPhotograph)
    const read: string[] = JSON.parse(image.types)
    const known = types.filter(type => read.includes(type))
    for (const { type, path } of filesAt(folder, image.path, known.length ? known : types)) {
      const facts = await stat(path).catch(() => undefined)
      if (facts && !isAsRead(image, type, facts)) changed.add(image.id)
    }
  })
  return changed
}
