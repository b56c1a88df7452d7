import { atOnce } from '../../folders/atOnce.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { readCaptureTimes } from '../../pictures/read/captureTimes.ts'
import { readMoments } from '../../prints/bursts.ts'
import { isSameTime } from '../../prints/lying.ts'
import { isOtherLength, isSamePhotograph, keyOf, type Note, noteAt, notesOf, pictureOf } from '../../prints/notes.ts'
import { snapshot } from '../../records/database.ts'
import { filesAt, fullPath, type ImageRow } from '../../records/images.ts'
import { onDisk } from './onDisk.ts'

interface Known extends Pick<ImageRow, 'id' | 'path' | 'types' | 'stamp' | 'taken' | 'captured_at'> {
  /** Others have the same size and time, and more was not noted by earlier versions: a frame of a burst. */
  isFrame: number
}
type Where = Record<'database' | 'project' | 'folder', string>

/** Those under whose names other photographs lie than were read; not those that have gone. */
export async function findChanged({ database, project, folder }: Where, ids: string[]): Promise<string[]> {
  const images = snapshot<Known>(
    database,
    `select images.id, images.path, types, stamp, taken, captured_at,
        stamp not like '{%' and exists (select 1 from images as other
          where other.stamp = images.stamp and other.project = images.project and other.id <> images.id) as isFrame
      from json_each(?) as wanted cross join images on images.id = wanted.value`,
    JSON.stringify(ids),
  )
  const lying = onDisk()
  const others: { image: Known; file: string; now: Note; isDoubtful: boolean }[] = []
  const frames: { image: Known; file: string }[] = []
  await atOnce([...images], async image => {
    const notes = notesOf(image)
    const read: string[] = JSON.parse(image.types)
    const types = (await lying(fullPath(folder, image.path))).types.filter(isPhotograph)
    const known = types.filter(type => read.includes(type))
    for (const { type, path } of filesAt(folder, image.path, known.length ? known : types)) {
      const [before] = notes[type] ? [notes[type]] : Object.values(notes)
      const now = before && (await noteAt(path, notes[type]))
      const isDoubtful = !!now && isOtherLength(type, before, now)
      if (now && (isDoubtful || !isSamePhotograph(before, now))) others.push({ image, file: path, now, isDoubtful })
      else if (now && image.isFrame) frames.push({ image, file: path })
    }
  })
  const moments = await readMoments(frames.map(({ file }) => file))
  const changed = frames.flatMap(({ image: { id, captured_at }, file }) =>
    captured_at === (moments.get(file) ?? captured_at) ? [] : id,
  )
  if (!others.length) return [...new Set(changed)]
  // It may be the other file of the same photograph, or have been edited in its place.
  const owners = [
    ...snapshot<Pick<ImageRow, 'id' | 'types' | 'stamp'> & { print: string }>(
      database,
      `select print, images.id, types, stamp from json_each(?) as wanted cross join prints on print = wanted.value
        cross join images on images.id = image where project = ?`,
      JSON.stringify([...new Set(others.map(({ now }) => keyOf(now)))]),
      project,
    ),
  ]
  const known = Map.groupBy(owners, ({ print }) => print)
  const pictures = new Set(owners.flatMap(owner => Object.values(notesOf(owner)).map(pictureOf)))
  const unknown = others.filter(({ now, isDoubtful }) => isDoubtful || !known.has(keyOf(now)))
  const times = await readCaptureTimes(unknown.map(({ file }) => file))
  const isOwn = ({ image, file, now, isDoubtful }: (typeof others)[number]) =>
    isDoubtful
      ? !pictures.has(pictureOf(now)) && isSameTime(image, times.get(file)) !== false
      : (known.get(keyOf(now))?.some(({ id }) => id === image.id) ?? isSameTime(image, times.get(file)))
  return [...new Set([...changed, ...others.flatMap(other => (isOwn(other) ? [] : other.image.id))])]
}
