import type { Stats } from 'node:fs'
import { stat } from '../../disk.ts'
import { clockShift, isSameFile } from '../../stamp.ts'
import { JPEG_EXTENSIONS } from '../contract.ts'
import { isPhotograph } from '../folders/photographs.ts'
import { type FileLook, lookInto } from './print.ts'

/** What is noted of a file: by its print it is known wherever it lies; the rest says whether that has to be read anew. */
export interface Note {
  size: number
  mtimeMs: number
  /** Its last change, new names included; earlier versions did not note it. */
  ctimeMs?: number
  /** '' where the picture has none; missing where nobody could read it yet. */
  print?: string
  /** How much of the file follows from where its picture begins: metadata lie before. */
  rest?: number
}
/** Of the photographs of one shot, by their extensions. */
export type Notes = Record<string, Note>

/** As the database holds them. */
export const asStamp = (notes: Notes): string =>
  JSON.stringify(
    Object.fromEntries(
      Object.keys(notes)
        .sort()
        .map(type => {
          const { size, mtimeMs, ctimeMs, print, rest } = notes[type]!
          return [type, [size, mtimeMs, ctimeMs, print, rest]]
        }),
    ),
  )

/** Earlier versions noted sizes and times alone, in the order of the extensions. */
export function notesOf({ types, stamp }: { types: string; stamp: string | null }): Notes {
  if (!stamp) return {}
  if (stamp.startsWith('{')) {
    const noted: Record<string, [number, number, number?, string?, number?]> = JSON.parse(stamp)
    return Object.fromEntries(
      Object.entries(noted).map(([type, [size, mtimeMs, ctimeMs, print, rest]]) => [
        type,
        // JSON has null for what is missing
        { size, mtimeMs, ctimeMs: ctimeMs ?? undefined, print: print ?? undefined, rest: rest ?? undefined },
      ]),
    )
  }
  const photographs = (JSON.parse(types) as string[]).filter(isPhotograph)
  const parts = stamp.replace(' and a side file', '').split(' ')
  if (parts.length !== photographs.length) return {}
  return Object.fromEntries(
    parts.flatMap((part, at) => {
      const [size, mtimeMs] = part.split(':').map(Number)
      return part === '-' ? [] : [[photographs[at]!, { size: size!, mtimeMs: mtimeMs! }]]
    }),
  )
}

// ------------------------------------------------------------------------------------------ looking

type Facts = Pick<Stats, 'size' | 'mtimeMs' | 'ctimeMs'>

export const hasChanged = (note: Note | undefined, now: Facts): boolean =>
  note?.size !== now.size || note.mtimeMs !== Math.round(now.mtimeMs) || note.ctimeMs !== Math.round(now.ctimeMs)

/** Of a file that this program has given another name: that is its last change now. */
export const movedNote = (note: Note, now: Facts): Note =>
  hasChanged({ ...note, ctimeMs: Math.round(now.ctimeMs) }, now) || note.print === undefined
    ? note
    : { ...note, ctimeMs: Math.round(now.ctimeMs) }

/** Cards, sticks and some networks do not tell the last change: there another file can have the same size and times. */
const tellsChanges = ({ mtimeMs, ctimeMs }: Facts) => Math.round(ctimeMs) > Math.round(mtimeMs)

/**
 * What lies at a place now; nothing where it has gone. Of a file that is as it was noted, nothing is read; `trusting`: nor
 * of one whose disk does not tell its last change.
 */
export async function noteAt(path: string, before?: Note, trusting = false): Promise<Note | undefined> {
  const facts = await stat(path).catch(() => undefined)
  if (!facts) return undefined
  const isRead = before?.print !== undefined // else another program may have held it, or it has come from its cloud since
  if (isRead && !hasChanged(before, facts) && (trusting || tellsChanges(facts))) return before
  const found = await lookInto(path).catch(
    (error): FileLook | undefined => (error.code === 'ENOENT' ? undefined : facts), // it cannot be read just now
  )
  if (!found) return undefined
  const { size, mtimeMs, ctimeMs, print, rest } = found
  const now = { size, mtimeMs: Math.round(mtimeMs), ctimeMs: Math.round(ctimeMs), print, rest }
  return print === undefined && before && isSameFile(before, now)
    ? { ...now, print: before.print, rest: before.rest }
    : now
}

/** Whether two notes tell of one photograph, whatever was written into its file. */
export const isSamePhotograph = (one: Note, other: Note): boolean =>
  one.print && other.print ? one.print === other.print : isSameFile(one, other)

/** Another one may have its name by now: `stamp` is what was noted of the one that is meant. */
export async function expectPhotograph(file: string, stamp: string | undefined): Promise<void> {
  const [before] = stamp ? Object.values(notesOf({ types: '[]', stamp })) : []
  const now = before && (await noteAt(file, before))
  if (now && !isSamePhotograph(before, now))
    throw Object.assign(new Error(`Another file lies at ${file}`), { code: 'ECHANGED' })
}

/** For whoever noted it a moment ago: nobody has added anything to its end since. */
export const isStill = (type: string, before: Note, now: Note): boolean =>
  isSamePhotograph(before, now) && !isOtherLength(type, before, now)

/** Nothing was written into it since: only the clock may have changed. */
export const isUnwritten = (before: Note, now: Note): boolean =>
  isSamePhotograph(before, now) && isSameFile(before, now)

/**
 * What was read of it still holds. A moment later somebody may have written other stars into it. Where another program held it,
 * nothing was read; earlier versions read all without noting prints.
 */
export const isAsRead = (before: Note, now: Note): boolean =>
  isUnwritten(before, now) &&
  clockShift(before.mtimeMs, now.mtimeMs) === now.mtimeMs - before.mtimeMs &&
  !(before.ctimeMs !== undefined && before.print === undefined && now.print !== undefined)

/** What it shows is the same to its end. */
export const isSamePicture = (one: Note, other: Note): boolean =>
  !!one.print && one.print === other.print && one.rest === other.rest

/**
 * Photographs in one frame, as from a photo booth, begin alike, which is all that a print tells of a JPEG. How much follows
 * tells them apart, unless a program has added something to the end of a file.
 */
export const isOtherLength = (type: string, one: Note | undefined, other: Note): boolean =>
  JPEG_EXTENSIONS.includes(type.toUpperCase()) &&
  !!other.print &&
  one?.print === other.print &&
  one.rest !== undefined &&
  one.rest !== other.rest

/** Of a photograph with a print: those in one frame share only this. */
export const pictureOf = ({ print, rest }: Note): string => `${print} ${rest}`

/** By what a photograph is found among others: where it has no print, size and time stand in. */
export const keyOf = ({ print, size, mtimeMs }: Note): string => print || sizeAndTime({ size, mtimeMs })
export const sizeAndTime = ({ size, mtimeMs }: Pick<Note, 'size' | 'mtimeMs'>): string => `${size}:${mtimeMs}`
