import { rm } from 'node:fs/promises'
import { SCAN_PROBLEMS } from '../contract.ts'
import { untilRenamed } from '../files/beingRenamed.ts'
import { LONG_EDGE } from '../pictures/draw.ts'
import { developFull, developPictures } from '../pictures/pictures.ts'
import { isRaw } from '../pictures/read/extension.ts'
import type { NoPicture, PictureSource, QuickPicture, StoredPicture } from '../pictures/types.ts'
import { findImage, imagesAsShown } from '../records/images.ts'
import { renewCover } from '../records/previews.ts'
import type { Project } from '../records/projects.ts'
import { areFilesInPlace, jobOf, keepPreviewSize, sourceOf, tellPicture } from './analyse.ts'
import { expectFolder, Interruption, type Tools } from './stage.ts'

/**
 * Makes sharp pictures from the sensor data of RAW files that contain only small previews. Develops one at a time,
 * first those that the photographer looks at, and continues while `mayGoOn` returns true. Until then, the page shows
 * the small previews, and knows from `isCoarse` that better ones will come.
 */
export async function developProject(engine: Tools, project: Project, mayGoOn: () => boolean): Promise<void> {
  const { database, previews, workshop } = engine
  if (!database.get('select 1 from images where project = ? and to_develop = 1 and gone = 0 limit 1', project.id))
    return
  const left = new Set(
    imagesAsShown<{ id: string; to_develop: number }>(database, project, 'id, to_develop')
      .filter(image => image.to_develop)
      .map(({ id }) => id),
  )
  const count = left.size
  while (left.size && mayGoOn() && previews.hasRoom()) {
    const id = workshop.looksAt.find(id => left.has(id)) ?? left.values().next().value!
    left.delete(id)
    await developImage(engine, project, id)
  }
  if (left.size < count) await renewCover(engine, project) // there may be a sharper one now
}

async function developImage(engine: Tools, project: Project, id: string): Promise<void> {
  const { database, previews } = engine
  await untilRenamed(id)
  const image = findImage(database, id)
  if (!image || image.gone) return
  const started = Date.now()
  const size = await developPictures(jobOf(engine, project, image))
  await untilRenamed(id)
  const now = findImage(database, id)
  if (!now) return await previews.forget(project.id, id)
  // The image was renamed meanwhile, and another photograph may have its old name.
  if (now.path !== image.path) return await developImage(engine, project, id)
  if ('problem' in size) {
    if (size.problem === 'disk full') throw new Interruption(SCAN_PROBLEMS.diskFull)
    if (size.problem === 'missing') await expectFolder(project)
    database.run('update images set to_develop = 0 where id = ?', id)
    return
  }
  keepPreviewSize(database, id, { ...size, isCoarse: false })
  await rm(previews.files(project.id, id).faces, { recursive: true, force: true }) // cut again from the sharper picture
  tellPicture(engine, id, started)
}

/** More take too much memory: this many need 1.5 GB. */
const MOST_PIXELS = 70_000_000

/** Whether a RAW file holds no more than a preview shows, but its sensor saw more, and not too much for the memory. */
export function isWorthDeveloping({ file }: PictureSource, { longEdge, picture }: StoredPicture): boolean {
  if (!isRaw(file) || !picture || longEdge > LONG_EDGE) return false
  const { originalWidth, originalHeight } = picture
  return longEdge < Math.max(originalWidth, originalHeight) && originalWidth * originalHeight <= MOST_PIXELS
}

/** Develops a RAW file in full size. */
export async function developInFull(engine: Tools, id: string): Promise<QuickPicture | NoPicture> {
  await untilRenamed(id)
  const image = findImage(engine.database, id)
  if (!image) return { problem: 'missing', detail: 'It was deleted' }
  const project = engine.projects.get(image.project)
  const developed = await developFull(sourceOf(project, image))
  await untilRenamed(id)
  const now = findImage(engine.database, id)
  if (now && now.path !== image.path) return await developInFull(engine, id) // it was renamed meanwhile
  const isInPlace = await areFilesInPlace(project, image)
  return isInPlace ? developed : { problem: 'missing', detail: 'Another photograph has its name' }
}
