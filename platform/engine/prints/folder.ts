import { stat } from '../../disk.ts'
import { exists } from '../../files.ts'
import { stampFrom } from '../../stamp.ts'
import { isSideFile } from '../contract.ts'
import { atOnce } from '../folders/atOnce.ts'
import { isPhotograph, type Shot } from '../folders/photographs.ts'
import { snapshot } from '../records/database.ts'
import { filesAt, filesOf, fullPath, type ImageRow, liesIn } from '../records/images.ts'
import { type FoundFiles, type KnownPhotograph, matchPhotographs } from './match.ts'
import { asStamp, isAsRead, keyOf, type Note, type Notes, noteAt, notesOf, unread } from './notes.ts'
import { findSavedAnew } from './savedAnew.ts'

/** A photograph of a folder, and which image it is. The images are named by their ids. */
export interface FoundPhotograph extends Shot {
  /** Missing for a new one. */
  image?: string
  /** What was decided about these holds for it: their files came to it, or they were copies. */
  joined?: string[]
  /** The image whose RAW file or JPEG it is. */
  half?: string
  /** What is to be noted of its files, if that has changed. */
  stamp?: string
  /** The size and time of its side file, which still has its former name. */
  sideFileLeft?: string
}
type Where = Record<'database' | 'project' | 'folder', string>
export type Known = KnownPhotograph & Pick<ImageRow, 'types' | 'stamp' | 'model' | 'serial'>

/** Returns which images the photographs of a folder are. For a thread of its own. */
export async function findPhotographs({
  shots,
  trusting,
  ...where
}: Where & { shots: Shot[]; trusting?: boolean }): Promise<FoundPhotograph[]> {
  const known = knownIn(where)
  const found = await notesIn(where.folder, shots, known, trusting)
  const savedAnew = await findSavedAnew(where.folder, known, found)
  const matches = matchPhotographs(known, found)
  const notes = new Map(found.map(shot => [shot.path, shot.notes]))
  const sideFiles = new Map<string, string>()
  await atOnce(matches, async ({ path, types, photograph }) => {
    if (!photograph || photograph.path === path || types.some(isSideFile)) return
    const sideFile = filesOf(where.folder, photograph).find(({ type }) => isSideFile(type))
    const facts = sideFile && (await stat(sideFile.path).catch(() => undefined))
    if (facts) sideFiles.set(path, stampFrom([facts]))
  })
  return matches.map(({ path, types, photograph, joined, half }) => ({
    path,
    types,
    image: photograph?.id,
    joined: joined?.map(({ id }) => id),
    half: half?.id,
    stamp: photograph
      ? changedStamp(photograph, notes.get(path)!, savedAnew.get(photograph))
      : asStamp(Object.fromEntries(Object.entries(notes.get(path)!).filter(([type]) => types.includes(type)))),
    sideFileLeft: sideFiles.get(path),
  }))
}

/** Returns the photographs of a shoot as they were noted last. */
export function knownIn({ database, project }: Omit<Where, 'folder'>): Known[] {
  const prints = Map.groupBy(
    snapshot<{ image: string; print: string }>(
      database,
      'select image, print from images cross join prints on image = images.id where project = ?',
      project,
    ),
    ({ image }) => image,
  )
  const rows = snapshot<Omit<Known, 'notes' | 'prints' | 'moments'> & Pick<ImageRow, 'taken' | 'captured_at'>>(
    database,
    `select id, path, types, gone, stamp, taken, captured_at, model, serial,
        coalesce(rating, color, tagged, hide, crop, turned, taken) is not null as isDecided
      from images where project = ? order by rowid`,
    project,
  )
  return Array.from(rows, ({ taken, captured_at, ...row }) => ({
    ...row,
    moments: [captured_at, taken && Date.parse(taken)].filter(moment => typeof moment === 'number'),
    notes: notesOf(row),
    prints: prints.get(row.id)?.map(({ print }) => print) ?? [],
  }))
}

export interface Noted {
  /** Notes of files, keyed by their paths. */
  notes: Map<string, Note>
  /** Where the shoot around lies, if its prints are known: what has another name or time there may be one of them. */
  shoots: string[]
}
/** What is noted of all shoots below a folder, or around it. */
export function notedBelow(database: string, folder: string): Noted {
  const noted: Noted = { notes: new Map(), shoots: [] }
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
  }
  return noted
}

/** Notes what lies in a folder. Only files that have changed are read; those that have gone since they were listed are left out. */
export async function notesIn(folder: string, shots: Shot[], known: Known[], trusting = false): Promise<FoundFiles[]> {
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

/** Another program may move photographs while they are looked at: one that was seen at two places may be no copy. */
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
 * Returns the new stamp of a photograph, if it has changed. What was read of files that only got another name or extension, or
 * another time from the clock, still holds.
 */
function changedStamp({ notes: before, stamp }: Known, now: Notes, savedAnew: string[] = []): string | undefined {
  const notes = Object.entries(before).map(([type, note]) => {
    if (savedAnew.includes(type)) return [type, unread(note)]
    const isIt = (other: string) => !!now[other] && isAsRead(note, now[other])
    const own = isIt(type) ? type : Object.keys(now).find(other => !before[other] && isIt(other))
    return own ? [own, now[own]!] : [type, note]
  })
  const changed = asStamp(Object.fromEntries(notes))
  return stamp && changed !== stamp ? changed : undefined
}
