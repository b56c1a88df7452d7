import { exists } from '../../../files.ts'
import { isSameFile } from '../../../stamp.ts'
import { plain } from '../../files/fileWorker/imageFiles.ts'
import { isPhotograph, listShots } from '../../folders/photographs.ts'
import { type KnownImage, knownImagesOf, notesIn } from '../../prints/folder.ts'
import { matchPhotographs } from '../../prints/match.ts'
import { keyOf, type Note } from '../../prints/notes.ts'
import { findSavedAnew } from '../../prints/savedAnew.ts'
import { snapshot } from '../../records/database.ts'
import { DELETED, fullPath } from '../../records/images.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import type { BackupSource } from './backups.ts'

interface ShootToSearch {
  database: string
  project: string
  /** The folder of the shoot. */
  folder: string
}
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
  { database, project, folder }: ShootToSearch,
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
  const byPrint = new Map(known.flatMap(image => image.prints.map(print => [print, image])))
  const images = new Map<(typeof rows)[number], KnownImage>()
  for (const row of rows) {
    const image = row.files.map(({ print = '' }) => byPrint.get(print)).find(Boolean)
    images.set(row, image ?? asKnown(row))
    if (!image) known.push(images.get(row)!)
  }
  const lying = await notesIn(folder, (await listShots(folder)).shots, known)
  const files = lying.flatMap(({ path, notes }) =>
    Object.entries(notes).map(([type, note]): FoundFile => ({ path, type, note })),
  )
  const copies = Map.groupBy(files, ({ note }) => keyOf(note))
  const edited = new Map<KnownImage, FoundFile[]>()
  const filesAt = Map.groupBy(files, ({ path }) => path)
  await findSavedAnew(folder, known, lying)
  for (const { photograph, path, types } of matchPhotographs(known, lying))
    if (photograph) edited.set(photograph, filesAt.get(path)?.filter(({ type }) => types.includes(type)) ?? [])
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
      const isOwnType = ({ type }: FoundFile) => plain(type) === plain(file.type)
      const own = asItCame ?? its[0] ?? edited.get(images.get(row)!)?.find(isOwnType)
      if (own) found.set(file, own)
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

/** Returns the record of a photograph that was not scanned yet, or whose shoot has left the list. */
function asKnown({ ingest, position, place, files }: Omit<CopiedRow, 'files'> & { files: PlannedFile[] }): KnownImage {
  const photographs = files.filter(({ type }) => isPhotograph(type))
  const notes = photographs.map(({ type, size, written, print }) => {
    const note = { size, mtimeMs: Math.round(written), ctimeMs: 0, print: print?.includes(':') ? '' : print }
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
    moments: [],
    model: null,
    serial: null,
  }
}
