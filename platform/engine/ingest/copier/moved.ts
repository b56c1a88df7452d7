import { exists } from '../../../files.ts'
import { isSameFile } from '../../../stamp.ts'
import { plain } from '../../files/fileWorker/imageFiles.ts'
import { isPhotograph, listShots } from '../../folders/photographs.ts'
import { knownImagesOf, notesIn, type ProjectFolder } from '../../prints/folder.ts'
import { keyOf, type Note } from '../../prints/notes.ts'
import { snapshot } from '../../records/database.ts'
import { DELETED, fullPath } from '../../records/images.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import type { BackupSource } from './backups.ts'

export interface MovedPhotograph extends Required<BackupSource> {
  ingest: string
  position: number
  /** False if another program has removed the RAW file or the JPEG. */
  isWhole: boolean
}
/** A file that is now in the shoot. */
interface FoundFile {
  /** The path without extension. */
  path: string
  type: string
  note: Note
}
interface CopiedRow extends Pick<MovedPhotograph, 'ingest' | 'position'> {
  place: string
  files: string
  isWanted: number
}

/**
 * Finds photographs that are no longer where they were copied to. Other programs rename and sort photographs too, and a
 * shoot that has left the list is not scanned any more. `wanted` is a condition on `ingest_shots`.
 */
export async function findMoved(
  { database, project, folder }: ProjectFolder,
  ingests: string[],
  wanted: string,
): Promise<MovedPhotograph[]> {
  const copied = snapshot<CopiedRow>(
    database,
    `select ingest, position, coalesce(lies, place) as place, files, ${wanted} as isWanted from ingest_shots
      where ingest in (select value from json_each(?)) and place is not null`,
    JSON.stringify(ingests),
  )
  const rows = Array.from(copied, row => ({ ...row, files: JSON.parse(row.files) as PlannedFile[] }))
  if (!rows.some(({ isWanted }) => isWanted)) return []
  const known = knownImagesOf({ database, project })
  const found = await notesIn(folder, (await listShots(folder)).shots, known)
  const lying = found.flatMap(({ path, notes }) =>
    Object.entries(notes).map(([type, note]): FoundFile => ({ path, type, note })),
  )
  const copies = Map.groupBy(lying, ({ note }) => keyOf(note))
  const images = new Map(known.flatMap(image => image.prints.map(print => [print, image])))
  const prints = new Set([...images.keys(), ...rows.flatMap(({ files }) => files.map(({ print }) => print))])
  const filesAt = Map.groupBy(lying, ({ path }) => path)
  const isKnown = ({ note }: FoundFile) => prints.has(keyOf(note))
  /**
   * Returns a file that another program has saved anew: the one of its image, or else what lies at one of the paths.
   */
  const findEdited = (paths: string[], { type, print = '' }: PlannedFile) => {
    const isOwnType = (file: FoundFile) => plain(file.type) === plain(type)
    const ofImage = images.get(print)?.prints.flatMap(print => copies.get(print) ?? [])
    const there = paths.flatMap(path => filesAt.get(path) ?? [])
    return ofImage?.find(isOwnType) ?? there.find(file => isOwnType(file) && !isKnown(file))
  }
  const deleted = new Set(known.flatMap(({ gone, notes }) => (gone === DELETED ? Object.values(notes).map(keyOf) : [])))

  const moved: MovedPhotograph[] = []
  for (const row of rows.filter(({ isWanted }) => isWanted)) {
    const [photographs, sideFiles] = [true, false].map(wanted =>
      row.files.filter(file => isPhotograph(file.type) === wanted),
    )
    const found = new Map<PlannedFile, FoundFile>()
    for (const file of photographs!) {
      const its = copies.get(file.print ?? '') ?? []
      const asItCame = its.find(({ note }) => isSameFile(note, { size: file.size, mtimeMs: file.written }))
      const own = asItCame ?? its[0]
      if (own) found.set(file, own)
    }
    const paths = Array.from(found.values(), ({ path }) => path)
    const isOwn = ({ note }: FoundFile) => photographs!.some(({ print }) => print === keyOf(note))
    const isTaken = filesAt.get(row.place)?.some(file => isKnown(file) && !isOwn(file)) // another photograph has its name now
    if (!isTaken) paths.push(row.place)
    for (const file of photographs!) {
      const edited = found.has(file) ? undefined : findEdited(paths, file)
      if (edited) found.set(file, edited)
    }
    if (!found.size) continue
    const apart = Object.fromEntries(
      Array.from(found, ([file, { path, type }]) => [file.type, `${fullPath(folder, path)}.${type}`]),
    )
    // Side files may have stayed where they were, or have gone.
    const stems = [...Array.from(found.values(), ({ path }) => path), row.place].map(path => fullPath(folder, path))
    for (const { type } of sideFiles!)
      for (const stem of stems) if (!apart[type] && (await exists(`${stem}.${type}`))) apart[type] = `${stem}.${type}`
    moved.push({
      ingest: row.ingest,
      position: row.position,
      from: stems[0]!,
      prints: Array.from(found.values(), ({ note }) => keyOf(note)),
      apart,
      isWhole: photographs!.every(file => found.has(file) || deleted.has(file.print ?? '')),
    })
  }
  return moved
}
