import { ImageStatus } from '../contract.ts'
import { snapshot } from '../records/database.ts'
import { filesOf, type ImageRow } from '../records/images.ts'
import { listShots } from './folder.ts'
import { stampsOf } from './shots.ts'

const FILES_AT_ONCE = 100

/**
 * Whether photographs have come to a scanned folder, or become whole: a card is often still being copied into it. For a
 * thread of its own.
 */
export async function hasGrown({ database, project, folder }: Record<'database' | 'project' | 'folder', string>) {
  // An end of the engine may have left them without scenes.
  const [{ grouped } = { grouped: 0 }] = snapshot<{ grouped: number }>(
    database,
    'select grouped from projects where id = ?',
    project,
  )
  if (grouped !== 1) return true
  const images = new Map<string, ImageRow>()
  for (const image of snapshot<ImageRow>(
    database,
    'select path, types, stamp, status, told from images where project = ? and gone = 0 order by rowid',
    project,
  ))
    images.set(image.path, image)
  const { shots } = await listShots(folder)
  const isNew = ({ path, types }: (typeof shots)[number]) => {
    const image = images.get(path)
    return !image || image.types !== JSON.stringify(types) || !(image.status & ImageStatus.Assessments)
  }
  if (shots.some(isNew)) return true
  for (let from = 0; from < shots.length; from += FILES_AT_ONCE) {
    const known = shots.slice(from, from + FILES_AT_ONCE).map(({ path }) => images.get(path)!)
    const now = await Promise.all(known.map(image => stampsOf(filesOf(folder, image))))
    if (known.some(({ stamp, told }, at) => stamp !== now[at]!.stamp || besideOf(told) !== now[at]!.beside)) return true
  }
  return false
}

const besideOf = (told: string | null): string | undefined => (told ? JSON.parse(told).beside : undefined)
