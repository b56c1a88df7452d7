import { stat } from '../../disk.ts'
import { exists } from '../../files.ts'
import { stampFrom } from '../../stamp.ts'
import { isSideFile } from '../contract.ts'
import { atOnce } from '../folders/atOnce.ts'
import { isPhotograph, type Shot as Listed } from '../folders/photographs.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { snapshot } from '../records/database.ts'
import { filesAt, filesOf, fullPath, type ImageRow, liesIn } from '../records/images.ts'
import { tellBurstsApart } from './bursts.ts'
import { looksLike } from './looks.ts'
import { asStamp, isAsRead, keyOf, type Note, type Notes, noteAt, notesOf } from './notes.ts'
import { type Known as KnownImage, type Lies, type Shot, whoLies } from './whoLies.ts'

/** A photograph of a folder, and which image it is. */
export interface Found extends Listed {
  image?: string
  /** What was decided about these holds for it: their files came to it, or they were copies. */
  joined?: string[]
  /** It is the other half of this image. */
  half?: string
  /** What is to be noted of its files: of a new one, or where they are as they were read. */
  stamp?: string
  /** Of its side file, which still has its former name. */
  behind?: string
}
type Where = Record<'database' | 'project' | 'folder', string>
export type Known = KnownImage & Pick<ImageRow, 'types' | 'stamp' | 'taken' | 'serial'> & { hash: string | null }

/** For a thread of its own. */
export async function photographsLyingIn({
  shots,
  trusting,
  ...where
}: Where & { shots: Listed[]; trusting?: boolean }): Promise<Found[]> {
  const known = knownIn(where)
  const lying = await notesIn(where.folder, shots, known, trusting)
  await tellBurstsApart(where.folder, known, lying)
  const found = await withoutStrangers(where.folder, whoLies(known, lying))
  const notes = new Map(lying.map(shot => [shot.path, shot.notes]))
  const behind = new Map<string, string>()
  await atOnce(found, async ({ path, types, image }) => {
    if (!image || image.path === path || types.some(isSideFile)) return
    const sideFile = filesOf(where.folder, image).find(({ type }) => isSideFile(type))
    const facts = sideFile && (await stat(sideFile.path).catch(() => undefined))
    if (facts) behind.set(path, stampFrom([facts]))
  })
  return found.map(({ path, types, image, joined, half }) => ({
    path,
    types,
    image: image?.id,
    joined: joined?.map(({ id }) => id),
    half: half?.id,
    stamp: image ? notedAnew(image, notes.get(path)!) : notedFirst(types, notes.get(path)!),
    behind: behind.get(path),
  }))
}

export function knownIn({ database, project }: Omit<Where, 'folder'>): Known[] {
  const prints = Map.groupBy(
    snapshot<{ image: string; print: string }>(
      database,
      'select image, print from images cross join prints on image = images.id where project = ?',
      project,
    ),
    ({ image }) => image,
  )
  const rows = snapshot<Omit<Known, 'notes' | 'prints'>>(
    database,
    `select id, path, types, gone, stamp, taken, captured_at, serial, findings ->> '$.hash' as hash
      from images where project = ? order by gone desc, rowid`,
    project,
  )
  return Array.from(rows, row => ({
    ...row,
    notes: notesOf(row),
    prints: prints.get(row.id)?.map(({ print }) => print) ?? [],
  }))
}

export interface Noted {
  /** Of files, by their paths. */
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

/** Only what has changed since it was noted is read. What has gone since it was listed is left out. */
export async function notesIn(folder: string, shots: Listed[], known: Known[], trusting = false): Promise<Shot[]> {
  const byPath = Map.groupBy(known, ({ path }) => path)
  const lying = shots.map((shot): Shot => ({ ...shot, notes: {} }))
  await atOnce(lying, async ({ path, types, notes }) => {
    const before: Notes = Object.assign({}, ...(byPath.get(path) ?? []).map(({ notes }) => notes))
    for (const file of filesAt(folder, path, types.filter(isPhotograph))) {
      const note = await noteAt(file.path, before[file.type], trusting)
      if (note) notes[file.type] = note
    }
  })
  await forgetMoved(folder, lying)
  return lying.filter(({ notes }) => Object.keys(notes).length)
}

/** Another program may move photographs while they are looked at: one that was seen at two places may be no copy. */
async function forgetMoved(folder: string, lying: Shot[]): Promise<void> {
  const files = lying.flatMap(({ path, notes }) =>
    Object.entries(notes).map(([type, note]) => ({
      notes,
      type,
      key: keyOf(note),
      file: `${fullPath(folder, path)}.${type}`,
    })),
  )
  const twice = [...Map.groupBy(files, ({ key }) => key).values()].filter(({ length }) => length > 1).flat()
  await atOnce(twice, async ({ notes, type, file }) => {
    if (!(await exists(file))) delete notes[type]
  })
}

/** Before its files are read it is known already: it may be a copy, or get another name. */
const notedFirst = (types: string[], notes: Notes): string =>
  asStamp(Object.fromEntries(Object.entries(notes).filter(([type]) => types.includes(type))))

/** What was read of files that only got another name or extension, or another time from the clock, still holds. */
function notedAnew({ notes: before, stamp }: Known, now: Notes): string | undefined {
  const anew = Object.entries(before).map(([type, note]) => {
    const isIt = (other: string) => !!now[other] && isAsRead(note, now[other])
    const own = isIt(type) ? type : Object.keys(now).find(other => !before[other] && isIt(other))
    return own ? [own, now[own]!] : [type, note]
  })
  const noted = asStamp(Object.fromEntries(anew))
  return stamp && noted !== stamp ? noted : undefined
}

// ------------------------------------------------------------------------------------------ edited, or another one

/**
 * Other programs edit photographs in their places: they were taken at the same time then. Cameras count from 1 again, and
 * another photograph may have come under the name. One that does not tell its time is known by what it shows.
 */
export async function withoutStrangers(folder: string, found: Lies<Known>[]): Promise<Lies<Known>[]> {
  const questions = found.flatMap(lies => {
    const image = lies.image ?? lies.perhaps
    const asked = lies.perhaps ? lies.types.filter(isPhotograph).slice(0, 1) : lies.strange
    return image && Object.keys(image.notes).length ? asked.map(type => ({ lies, image, type })) : []
  })
  const fileOf = ({ lies: { path }, type }: (typeof questions)[number]) => `${fullPath(folder, path)}.${type}`
  const times = await readCaptureTimes(questions.map(fileOf))
  const others: Lies<Known>[] = []
  for (const question of questions) {
    const { lies, image, type } = question
    const file = fileOf(question)
    const isSame =
      isSameTime(image, times.get(file)) ??
      (!lies.perhaps ||
        (image.path === lies.path && (await isCompleted(image, type, file))) ||
        (await looksLike(file, image.hash)))
    if (isSame) lies.image ??= lies.perhaps
    if (isSame || lies.perhaps) continue
    lies.types = lies.types.filter(other => other !== type)
    others.push({ path: lies.path, types: [type], strange: [type] })
  }
  return [...found, ...others]
}

/** It was still being copied when it was looked at: half a photograph has no print, or goes on now. */
async function isCompleted({ notes }: Known, type: string, file: string): Promise<boolean> {
  const [before, now] = [notes[type], await noteAt(file)]
  return !!before && !!now?.print && ['', now.print].includes(before.print!) && before.size < now.size
}

/** Undefined where one of them does not tell when it was taken. */
export function isSameTime(
  { captured_at, taken }: Pick<ImageRow, 'captured_at' | 'taken'>,
  now: number | undefined,
): boolean | undefined {
  if (!captured_at || now === undefined) return undefined
  const second = (time: number) => Math.floor(time / 1000)
  return [captured_at, Date.parse(taken ?? '')].some(before => second(before) === second(now))
}
