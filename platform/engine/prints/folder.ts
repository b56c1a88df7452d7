// Finds out which images the photographs of a folder are.
//
// A RAW file and its JPEG usually belong to one image. If somebody moves them apart, each becomes an image of its own,
// and both keep the stars. If they meet again, the latest decisions hold.
//
// The JPEG of one photograph can have the same name as the RAW file of another. Then two images have the same path, and
// the side file belongs to the RAW file.
import { stat } from '../../disk.ts'
import { exists } from '../../files.ts'
import { stampFrom } from '../../stamp.ts'
import { isSideFile } from '../contract.ts'
import { atOnce } from '../folders/atOnce.ts'
import { isPhotograph, type Shot } from '../folders/photographs.ts'
import { readable } from '../folders/readable.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { snapshot } from '../records/database.ts'
import { DELETED, filesAt, filesOf, fullPath, type ImageRow, liesIn } from '../records/images.ts'
import { findCorrections, isRetimed } from './corrections.ts'
import { type FoundFile, type FoundFiles, isSameCamera, type KnownPhotograph } from './known.ts'
import { Contents } from './match.ts'
import {
  asStamp,
  isAsRead,
  isInCloud,
  isSamePhotograph,
  keyOf,
  type Note,
  type Notes,
  noteAt,
  notesOf,
  unread,
} from './notes.ts'

/** A photograph of a folder, with the id of its image. */
export interface FoundPhotograph extends Shot {
  /** The id of its image; undefined for a new photograph. */
  image?: string
  /** Images that are one with it now: it takes over their stars. Their files have joined it, or they were copies. */
  joined?: string[]
  /** The image that has the other file of its pair, RAW or JPEG. */
  half?: string
  /** The new notes of its files, if they have changed. */
  stamp?: string
  /** The size and time of its side file, if that still has the old name. */
  sideFileLeft?: string
}
/** The paths of the database file and the project's folder, and the project's id. Threads and processes get these. */
export type ProjectFolder = Record<'database' | 'project' | 'folder', string>
export type KnownImage = KnownPhotograph & Pick<ImageRow, 'types' | 'stamp' | 'model' | 'serial'>

/** Returns the photographs of a folder, each with its image. This runs in a thread of its own. */
export async function findPhotographs({
  shots,
  trusting,
  ...where
}: ProjectFolder & { shots: Shot[]; trusting?: boolean }): Promise<FoundPhotograph[]> {
  const known = knownImagesOf(where)
  // Others may have the names of those that left by now. With the notes of these, their files would be read each time.
  const found = await notesIn(where.folder, shots, known, trusting)
  const matches = (await compareFiles(where.folder, [...known, ...leftImagesOf(where)], found)).match()
  const notes = new Map(found.map(shot => [shot.path, shot.notes]))
  const sideFiles = new Map<string, string>()
  await atOnce(matches, async ({ path, types, photograph }) => {
    if (!photograph || photograph.path === path || types.some(isSideFile)) return
    const sideFile = filesOf(where.folder, photograph).find(({ type }) => isSideFile(type))
    const facts = sideFile && (await stat(sideFile.path).catch(() => undefined))
    if (facts) sideFiles.set(path, stampFrom([facts]))
  })
  return matches.map(({ path, types, photograph, joined, half }) => {
    const own = Object.fromEntries(Object.entries(notes.get(path)!).filter(([type]) => types.includes(type)))
    return {
      path,
      types,
      image: photograph?.id,
      joined: joined?.map(({ id }) => id),
      half: half?.id,
      stamp: photograph ? changedStamp(photograph, own) : asStamp(own),
      sideFileLeft: sideFiles.get(path),
    }
  })
}

/**
 * Compares the files of a folder with the known photographs. Reads the moments of those whose prints nobody knows.
 * `isOwn` says that the folder is the one of these photographs. If not, a colleague may have taken others in the same
 * seconds, even under the same names.
 */
export async function compareFiles<Known extends KnownPhotograph>(
  folder: string,
  known: Known[],
  found: FoundFiles[],
  isOwn = true,
): Promise<Contents<Known>> {
  const contents = new Contents(known, found)
  const { savedAnew } = contents
  const pathOf = ({ path, type }: FoundFile<Known>) => `${fullPath(folder, path)}.${type}`
  const times = await readCaptureTimes(savedAnew.map(pathOf))
  for (const file of savedAnew) file.origin = { moments: [times.get(pathOf(file)) ?? []].flat() }
  const corrections = await correctionsIn(contents, pathOf)
  const momentsOf = (file: FoundFile<Known>, moments: number[]) =>
    [0, ...(corrections.get(file) ?? [])].flatMap(correction => moments.map(moment => moment - correction))
  for (const file of corrections.keys()) file.origin = { moments: momentsOf(file, file.origin.moments) }
  // Only fractions of the second tell the photographs of a burst apart, and only cameras tell whether a reject was replaced by
  // another photograph: these take longer to read.
  const unclear = savedAnew.filter(file => {
    const [one, ...others] = contents.takenWith(file)
    return one && (!isOwn || others.length || one.path !== file.path || one.isRejected || corrections.has(file))
  })
  const read = await readMetadata(unclear.map(file => readable(pathOf(file))))
  for (const file of unclear) {
    const { capturedAt, shot } = read.get(readable(pathOf(file)))!
    const told = [capturedAt ?? times.get(pathOf(file)) ?? []].flat()
    const isOfCamera = file.former.some(photograph => isSameCamera(photograph, shot))
    file.origin = { ...shot, moments: isOfCamera ? momentsOf(file, told) : told }
  }
  return contents
}

/** Returns by how much other programs may have corrected the times of photographs that they have saved anew. */
async function correctionsIn<Known extends KnownPhotograph>(
  contents: Contents<Known>,
  pathOf: (file: FoundFile<Known>) => string,
): Promise<Map<FoundFile<Known>, number[]>> {
  const { recognised, savedAnew } = contents
  if (!savedAnew.some(isRetimed)) return new Map()
  const changed = recognised.filter(({ note, owners }) => !Object.values(owners[0]!.notes).includes(note))
  const some = [changed, recognised].flatMap(files =>
    files.filter((_, at) => at % Math.ceil(files.length / ENOUGH) === 0),
  )
  const here = new Map<string, FoundFile<Known>>()
  await atOnce(some, async file => {
    const facts = await stat(pathOf(file)).catch(() => undefined)
    if (facts && !isInCloud(facts)) here.set(pathOf(file), file)
  })
  const times = await readCaptureTimes([...here.keys()])
  const told = new Map(Array.from(times, ([path, time]) => [here.get(path)!, time]))
  return findCorrections(savedAnew, told, file => contents.takenWith(file).length > 0)
}
/** So many photographs tell how a clock was corrected. */
const ENOUGH = 50

/** Returns the known photographs of a shoot, as the last scan has noted them. */
export function knownImagesOf({ database, project }: Omit<ProjectFolder, 'folder'>): KnownImage[] {
  type Row = Omit<KnownImage, 'notes' | 'prints' | 'moments'> & Pick<ImageRow, 'taken' | 'captured_at'>
  const rows = snapshot<Row & { prints: string | null }>(
    database,
    `select id, path, types, gone, stamp, taken, captured_at, model, serial,
        coalesce(rating, color, tagged, hide, crop, turned, taken) is not null as isDecided, hide = 1 as isRejected,
        (select group_concat(print, ' ') from prints where image = images.id) as prints
      from images where project = ? order by rowid`,
    project,
  )
  return Array.from(rows, ({ taken, captured_at, ...row }) => ({
    ...row,
    moments: [captured_at, taken && Date.parse(taken)].filter(moment => typeof moment === 'number'),
    notes: notesOf(row),
    prints: row.prints?.split(' ') ?? [],
  }))
}

/**
 * Returns the photographs that were moved out of a shoot here, if this is its folder: they may have been moved into a
 * subfolder. They count as deleted, so only their own files bring them back.
 */
export function leftImagesOf({ database, project, folder }: ProjectFolder): KnownImage[] {
  const rows = snapshot<{ image: string; prints: string | null }>(
    database,
    `select image, (select group_concat(print, ' ') from prints where image = left_images.id) as prints
      from projects cross join left_images
      where projects.id = ?1 and attributes ->> '$.path' = ?2 and image ->> '$.project' = ?1`,
    project,
    folder,
  )
  return Array.from(rows, ({ image, prints }) => {
    const row: ImageRow = JSON.parse(image)
    return { ...row, gone: DELETED, moments: [], notes: notesOf(row), prints: prints?.split(' ') ?? [] }
  })
}

export interface Noted {
  /** Notes of files, keyed by their paths. */
  notes: Map<string, Note>
  /**
   * Folders of shoots that contain this folder and have prints. A file with an unknown name or time may be one of their
   * photographs.
   */
  shoots: string[]
  /** The prints of all files that the photographs of these shoots ever had, also of files that were deleted since. */
  prints: Set<string>
}
/** Returns the notes of all shoots whose folders are inside this one, or contain it. */
export function notedBelow(database: string, folder: string): Noted {
  const noted: Noted = { notes: new Map(), shoots: [], prints: new Set() }
  const shoots = snapshot<{ id: string; path: string }>(
    database,
    "select id, attributes ->> '$.path' as path from projects",
  )
  const near = [...shoots].filter(({ path }) => liesIn(folder, path) || liesIn(path, folder))
  for (const shoot of near) {
    let hasPrints = false
    const sql = 'select path, types, stamp from images where project = ? and gone = 0'
    for (const image of snapshot<Pick<ImageRow, 'path' | 'types' | 'stamp'>>(database, sql, shoot.id)) {
      const notes = notesOf(image)
      for (const { path, type } of filesAt(shoot.path, image.path, Object.keys(notes)))
        noted.notes.set(path, notes[type]!)
      hasPrints ||= Object.values(notes).some(({ print }) => print)
    }
    if (hasPrints && liesIn(shoot.path, folder)) noted.shoots.push(shoot.path)
    const everSeen = 'select print from images join prints on image = id where project = ? and gone = 0'
    for (const { print } of snapshot<{ print: string }>(database, everSeen, shoot.id)) noted.prints.add(print)
  }
  return noted
}

/**
 * Returns the notes of all photographs in a folder. Reads only changed files, and leaves out those that are gone by
 * now.
 */
export async function notesIn(
  folder: string,
  shots: Shot[],
  known: KnownImage[],
  trusting = false,
): Promise<FoundFiles[]> {
  const byPath = Map.groupBy(known, ({ path }) => path)
  const found = shots.map((shot): FoundFiles => ({ ...shot, notes: {} }))
  await atOnce(found, async ({ path, types, notes }) => {
    const before: Notes = Object.assign({}, ...(byPath.get(path) ?? []).map(({ notes }) => notes))
    for (const file of filesAt(folder, path, types.filter(isPhotograph))) {
      const note = await noteAt(file.path, before[file.type], trusting)
      if (note) notes[file.type] = note
    }
  })
  await forgetMoved(folder, found)
  return found.filter(({ notes }) => Object.keys(notes).length)
}

/**
 * Removes notes of files that were seen at two paths but are gone from one: another program has moved them, they are no
 * copies.
 */
async function forgetMoved(folder: string, found: FoundFiles[]): Promise<void> {
  const files = found.flatMap(({ path, notes }) =>
    Object.entries(notes).map(([type, note]) => ({ path, notes, type, key: keyOf(note) })),
  )
  const twice = [...Map.groupBy(files, ({ key }) => key).values()].filter(({ length }) => length > 1).flat()
  await atOnce(twice, async ({ path, notes, type }) => {
    if (!(await exists(`${fullPath(folder, path)}.${type}`))) delete notes[type]
  })
}

/**
 * Returns the new stamp of a photograph, if it has changed. Metadata that were read from a file stay valid if it only
 * got another name or extension, or another time because the clock was changed. A file with another picture is noted
 * at once, and read again.
 */
function changedStamp({ stamp }: KnownImage, now: Notes): string | undefined {
  if (!stamp) return undefined
  const before = notesOf({ stamp })
  const formerOf = (note: Note) => Object.keys(before).find(type => isAsRead(before[type]!, note))
  const notes = Object.entries(now).map(([type, note]) => {
    if (formerOf(note)) return [type, note]
    const own = before[type]
    return [type, own && isSamePhotograph(own, note) ? { ...own, file: note.file } : unread(note)]
  })
  const renamed = new Set(Object.values(now).map(formerOf))
  const missing = Object.entries(before).filter(([type]) => !now[type] && !renamed.has(type))
  const changed = asStamp(Object.fromEntries([...missing, ...notes]))
  return changed === stamp ? undefined : changed
}
