import { exists } from '../../../files.ts'
import { plain } from '../../files/hand/onDisk.ts'
import { isPhotograph, listShots } from '../../folders/photographs.ts'
import { type Known, knownIn, notesIn, withoutStrangers } from '../../prints/lying.ts'
import { keyOf } from '../../prints/notes.ts'
import { whoLies } from '../../prints/whoLies.ts'
import { snapshot } from '../../records/database.ts'
import { fullPath } from '../../records/images.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import type { Place } from './backups.ts'

interface Where {
  database: string
  project: string
  /** Of the shoot. */
  folder: string
}
export interface Moved extends Required<Place> {
  ingest: string
  position: number
}
interface Row extends Pick<Moved, 'ingest' | 'position'> {
  place: string
  files: string
  isWanted: number
}

/**
 * Other programs rename and sort photographs, too, and a shoot that has left the list is looked at no more: where do those lie
 * by now that were not where they are known to be? `wanted`: a condition on their rows.
 */
export async function findMoved(
  { database, project, folder }: Where,
  ingests: string[],
  wanted: string,
): Promise<Moved[]> {
  const copied = snapshot<Row>(
    database,
    `select ingest, position, coalesce(lies, place) as place, files, ${wanted} as isWanted from ingest_shots
      where ingest in (select value from json_each(?)) and place is not null`,
    JSON.stringify(ingests),
  )
  const rows = [...copied]
  if (!rows.some(({ isWanted }) => isWanted)) return []
  const known = knownIn({ database, project })
  const images = new Map(known.flatMap(image => image.prints.map(print => [print, image])))
  const inDatabase = new Set(known)
  const missing: { row: Row; files: PlannedFile[]; image: Known }[] = []
  for (const row of rows) {
    const files: PlannedFile[] = JSON.parse(row.files)
    const image = files.map(({ print = '' }) => images.get(print)).find(Boolean) ?? asKnown(row, files)
    if (!inDatabase.has(image)) known.push(image)
    if (row.isWanted) missing.push({ row, files, image })
  }
  const lying = await notesIn(folder, (await listShots(folder)).shots, known)
  const found = await withoutStrangers(folder, whoLies(known, lying))
  const places = new Map<Known, typeof found>()
  for (const lies of found)
    for (const image of [lies.image, lies.half, ...(lies.joined ?? [])])
      if (image) places.set(image, [...(places.get(image) ?? []), lies])
  const notes = new Map(lying.map(({ path, notes }) => [path, notes]))
  const moved: Moved[] = []
  for (const { row, files, image } of missing) {
    const its = places.get(image) ?? []
    const apart: Moved['apart'] = {}
    const prints: string[] = []
    for (const { type } of files.filter(({ type }) => isPhotograph(type))) {
      const [lies] = its.filter(({ types }) => types.some(other => plain(other) === plain(type)))
      if (!lies) continue
      const own = lies.types.find(other => plain(other) === plain(type))!
      const note = notes.get(lies.path)?.[own]
      apart[type] = `${fullPath(folder, lies.path)}.${own}`
      if (note) prints.push(keyOf(note))
    }
    if (files.some(({ type }) => isPhotograph(type) && !apart[type])) continue
    // Side files may have stayed where they were, or have gone.
    const stems = [...its.map(({ path }) => path), row.place].map(path => fullPath(folder, path))
    for (const { type } of files.filter(({ type }) => !isPhotograph(type)))
      for (const stem of stems) if (!apart[type] && (await exists(`${stem}.${type}`))) apart[type] = `${stem}.${type}`
    moved.push({ ingest: row.ingest, position: row.position, from: stems[0]!, prints, apart })
  }
  return moved
}

/** One that nobody has looked at yet, or whose shoot has left the list. */
function asKnown({ ingest, position, place }: Row, files: PlannedFile[]): Known {
  const photographs = files.filter(({ type }) => isPhotograph(type))
  const notes = photographs.map(({ type, size, written, print }) => {
    const note = { size, mtimeMs: Math.round(written), print: print?.includes(':') ? '' : print }
    return [type, note]
  })
  return {
    id: `${ingest} ${position}`,
    path: place,
    types: JSON.stringify(photographs.map(({ type }) => type)),
    gone: 0,
    notes: Object.fromEntries(notes),
    prints: photographs.flatMap(({ print }) => print ?? []),
    stamp: null,
    taken: null,
    captured_at: null,
    hash: null,
  }
}
