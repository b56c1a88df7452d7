import { atOnce } from '../../folders/atOnce.ts'
import { isPhotograph, listShots } from '../../folders/photographs.ts'
import { findPhotographs, type ProjectFolder } from '../../prints/folder.ts'
import { isSamePhotograph, noteAt, notesOf } from '../../prints/notes.ts'
import { snapshot } from '../../records/database.ts'
import { filesAt, fullPath, type ImageRow } from '../../records/images.ts'
import { imageFileFinder } from './imageFiles.ts'

/** Returns the images whose names other photographs have now. Images whose files are missing are not included. */
export async function findChanged({ database, project, folder }: ProjectFolder, ids: string[]): Promise<string[]> {
  const images = snapshot<Pick<ImageRow, 'id' | 'path' | 'types' | 'stamp'>>(
    database,
    `select images.id, images.path, types, stamp from json_each(?) as wanted cross join images on images.id = wanted.value`,
    JSON.stringify(ids),
  )
  const findImageFiles = imageFileFinder()
  const doubtful = new Map<string, { path: string; types: string[] }>()
  await atOnce([...images], async image => {
    const notes = notesOf(image)
    const read: string[] = JSON.parse(image.types)
    const types = (await findImageFiles(fullPath(folder, image.path))).types.filter(isPhotograph)
    const known = types.filter(type => read.includes(type))
    for (const { type, path } of filesAt(folder, image.path, known.length ? known : types)) {
      const before = notes[type] ?? Object.values(notes)[0]
      const now = before && (await noteAt(path, notes[type]))
      if (!now || isSamePhotograph(before, now)) continue
      doubtful.set(image.id, { path: image.path, types: [...(doubtful.get(image.id)?.types ?? []), type] })
    }
  })
  if (!doubtful.size) return []
  // The file may be the same photograph saved again by another program, or the JPEG of its RAW file.
  const { shots } = await listShots(folder)
  const found = await findPhotographs({ database, project, folder, shots, trusting: true })
  for (const { image = '', path, types } of found) {
    const own = doubtful.get(image)
    if (own?.path === path && own.types.every(type => types.includes(type))) doubtful.delete(image)
  }
  return [...doubtful.keys()]
}
