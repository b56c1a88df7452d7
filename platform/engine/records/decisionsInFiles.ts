// Stars, colours, picks, crops, turns and capture times are decided here and in other programs, which write them into
// side files and JPEGs. An image's `told` holds what its files said last (`readingOf`), and `since` when something was
// decided (`sinceOf`). Only what has changed since then is taken over, in either direction. If both sides have changed,
// the later change wins. Changed side files are read again when somebody opens the shoot or works in it. A side file
// that another program has left behind says nothing about the next photograph with its name (`ofAnother`).
import type { ColorLabel, Crop } from '../contract.ts'
import { cropToShow, cropToTell, type Stored, turnToShow, turnToTell } from '../pictures/toldTurn.ts'
import type { FrameDecisions } from './frames.ts'
import type { ImageRow, Source } from './images.ts'

/** The decisions that a file holds. Crop and turn refer to the picture as stored. */
export interface FileDecisions {
  rating?: number
  label?: ColorLabel
  pick?: 'tagged' | 'rejected' | 'none'
  crop?: Crop
  turned?: number
  /** In the page's format: "2026-07-01T10:20:30.00+00:00". */
  taken?: string
}
export type Decision = keyof FileDecisions
export const DECISIONS = ['rating', 'label', 'pick', 'crop', 'turned', 'taken'] as const satisfies Decision[]

/** What the files of a photograph said when they were last read or written. */
export interface Reading {
  /** From the photographs themselves. */
  own: FileDecisions
  /**
   * From the side file, as far as it differs from `own`. It is kept when the side file has gone, because that may come
   * back.
   */
  side?: FileDecisions
  /** The side file's stamp. Missing if there is no side file. */
  beside?: string
  /** Whether the files must be read again, though they have not changed: a step of the database says so. */
  isOutdated?: true
  /** Whether a former version may have made its pictures wrongly: see `isMistaken` and `isInFalseColours`. */
  mayBeMistaken?: true
  /** What the side file still says about another photograph, which had the name before. It is not in `side`. */
  ofAnother?: FileDecisions
  /** Whether a photograph does not tell when it was taken. It may have been saved without any metadata. */
  isBare?: boolean
  /** What the photographs said before one was saved without metadata. Some programs write these a moment later. */
  lost?: FileDecisions
  /** Whether there are several photographs. Only one of them may say what is in `own`, and not the RAW file. */
  isPair?: boolean
  /** The types, in capitals, of the photographs that are rejected. A JPEG does not count while its RAW file is there. */
  rejected?: string[]
  /** When files last changed each decision, in milliseconds. */
  at?: Since
  /** Whether the JPEG is an export with another frame. Then crop and rotation are those of the RAW file. */
  isJpegReframed?: boolean
  /** What was decided about the frame of the RAW file, while only its export is there. */
  frameOfRaw?: FrameDecisions
}
/**
 * Adds what a former side file said if there is none now. The side file may come with another file of the photograph,
 * or a moment later.
 */
export const withFormerSideFile = (now: Reading, ...before: (Reading | undefined)[]): Reading => ({
  ...now,
  side: now.side ?? before.map(reading => reading?.side).find(Boolean),
})
/** When something was decided, here or in a photograph, in milliseconds. Missing if the side file says it already. */
export type Since = Partial<Record<Decision, number>>

/** Returns what the files of an image said last, or undefined if nobody has read them. */
export const readingOf = ({ told }: Pick<ImageRow, 'told'>): Reading | undefined =>
  told ? JSON.parse(told) : undefined
export const sinceOf = ({ since }: Pick<ImageRow, 'since'>): Since => JSON.parse(since ?? '{}')

export function isSameDecision(what: Decision, one: FileDecisions = {}, other: FileDecisions = {}): boolean {
  if (what === 'crop') return areSameCrops(one.crop, other.crop)
  if (what === 'taken') return one.taken?.slice(0, 19) === other.taken?.slice(0, 19)
  return (one[what] || NOTHING[what]) === (other[what] || NOTHING[what])
}
const NOTHING: Partial<Record<Decision, unknown>> = { rating: 0, pick: 'none' }

const EDGES = ['left', 'top', 'right', 'bottom', 'angle'] as const
const areSameCrops = (one: Crop | undefined, other: Crop | undefined) =>
  one && other ? EDGES.every(edge => Math.abs(one[edge] - other[edge]) < 1e-4) : one === other

/**
 * Returns the flag of files that are one photograph. Whoever rejects a JPEG keeps its RAW file, while a rejected RAW file
 * counts for both, as Lightroom can hide the JPEG. Of a HEIC file and its JPEG, both have to be rejected.
 */
export function pickOfFiles(files: { isRaw: boolean; pick?: FileDecisions['pick'] }[]): FileDecisions['pick'] {
  const kept = files.filter(({ pick }) => pick !== 'rejected')
  if (files.some(file => file.isRaw && !kept.includes(file))) return 'rejected'
  return (kept.length ? kept : files).find(({ pick }) => pick)?.pick
}

/**
 * Returns what a side file decides. Programs also write the photograph's own rotation and capture time into side files:
 * these decide nothing.
 */
export function withoutOwnFacts(own: FileDecisions, told: FileDecisions): FileDecisions {
  const decided = { ...told }
  for (const what of ['turned', 'taken'] as const) if (isSameDecision(what, told, own)) delete decided[what]
  return decided
}

/** Whether the photograph itself says the same, so that its side file need not. */
export const isSaidInside = (what: Decision, own: FileDecisions, told: FileDecisions): boolean =>
  isSameDecision(what, withoutOwnFacts(own, told), withoutOwnFacts(own, own))

/**
 * Returns what the files said before, and what the engine has overlooked there until now. Nobody knows when that was
 * decided, so it is only news where nothing else is decided. `areUnwritten` tells whether the photographs are as before.
 */
export function withOverlooked(
  before: Reading,
  now: Reading,
  image: DecisionColumns & Pick<ImageRow, 'since'>,
  areUnwritten: boolean,
): Reading {
  if (!before.isOutdated) return before
  const { rating, label, crop, turned } = sinceOf(image)
  // Otherwise, a photograph that was rated, cropped or turned here would be deleted with the rejects.
  const isKept =
    (rating ?? label ?? crop ?? turned) !== undefined && [now.own, now.side].some(told => told?.pick === 'rejected')
  const decided = DECISIONS.filter(what => isDecided(image, what) || (what === 'pick' && isKept))
  const add = (kinds: Decision[], told?: FileDecisions, found?: FileDecisions) =>
    told && found && Object.assign({ ...told }, ...kinds.map(what => ({ [what]: found[what] })))
  // Flags in photographs were never read. A star that was added since the last reading does not make an old flag new.
  const inside = decided.filter(what => areUnwritten || what === 'pick')
  return {
    ...before,
    own: add(inside, before.own, now.own),
    side: before.beside === now.beside ? add(decided, before.side, now.side) : before.side,
  }
}

/**
 * Returns what other programs have changed in the files since they were last read. If two files changed, the one
 * written later wins. Newer decisions made here stay, and a side file that has gone takes nothing with it. The new
 * `reading` also has what only the former one knew.
 */
export function changedDecisions(before: Reading, now: Reading, written: WriteTimes, decided: Since) {
  const news: FileDecisions = {}
  const places = written.own > written.side ? (['side', 'own'] as const) : (['own', 'side'] as const)
  const since = { ...decided }
  const at = { ...before.at }
  const isExported = now.isPair && !before.isPair
  // The former side file has gone. A new one need not repeat what the photograph says itself.
  const isSaidByOwn = (what: Decision) => !before.beside && isSameDecision(what, before.side, now.own)
  for (const what of DECISIONS)
    for (const place of places) {
      const told = now[place]
      if (!told || isSameDecision(what, before[place], told)) continue
      if (place === 'side' && told[what] === undefined && isSaidByOwn(what)) continue
      // An old file with other values was put back from a backup.
      const isPutBack = place === 'own' && since[what] === at[what]
      // A file that is new beside another one removes no decision that was made here. An export only repeats what the side
      // file said before that.
      const hasNoNews = told[what] === undefined || (before.side?.[what] && isSameDecision(what, before.side, told))
      const isRepeated = place === 'own' && isExported && hasNoNews
      if ((isRepeated || (since[what] ?? 0) > written[place]) && !isPutBack) continue
      Object.assign(news, { [what]: told[what] })
      at[what] = written[place]
      // What the photograph itself says must still be written into its side file, like a decision made here.
      if (place === 'own') since[what] = written.own
      else delete since[what]
    }
  return { news, since, reading: { ...now, at, frameOfRaw: before.frameOfRaw } }
}
/** When the photographs and the side file were written, in milliseconds. */
export type WriteTimes = Record<'own' | 'side', number>

/**
 * Returns what files say when they are read for the first time. Copying gives them new times that differ by moments, so
 * the side file wins unless the photograph was written clearly later.
 */
export function firstDecisions({ own, side = {} }: Reading, written: WriteTimes): FileDecisions {
  const told = { ...own, ...withoutGaps(side) }
  if (written.own - written.side < COPIED_WITHIN_MS) return told
  const { rating, label, pick } = own
  return { ...told, ...withoutGaps({ rating: rating || undefined, label, pick }) }
}
const COPIED_WITHIN_MS = 60_000
const withoutGaps = (told: FileDecisions): FileDecisions =>
  Object.fromEntries(Object.entries(told).filter(([, value]) => value !== undefined))

// ------------------------------------------------------------------------------------------ in the database

export type DecisionColumns = Pick<ImageRow, 'rating' | 'color' | 'tagged' | 'hide' | 'crop' | 'turned' | 'taken'>

/** The decision that each column holds, or a part of it. */
export const DECISION_OF_COLUMN: Record<keyof DecisionColumns, Decision> = {
  rating: 'rating',
  color: 'label',
  tagged: 'pick',
  hide: 'pick',
  crop: 'crop',
  turned: 'turned',
  taken: 'taken',
}

/** Whether something was decided, even if only that there is to be none. */
export const isDecided = (image: DecisionColumns, what: Decision): boolean =>
  columnsOf(what).some(column => image[column] !== null)
const columnsOf = (what: Decision) =>
  (Object.keys(DECISION_OF_COLUMN) as (keyof DecisionColumns)[]).filter(column => DECISION_OF_COLUMN[column] === what)

/** SQL for when something was last decided about an image, here or in its files. null if nobody knows. */
export const DECIDED_AT = `(select max(value)
  from json_each(json_patch(coalesce(told -> '$.at', '{}'), coalesce(since, '{}'))))`
/**
 * SQL for when images were decided about on the whole: a last star in a copy does not outweigh a night's work. Until something
 * is decided about an image, the time counts when it was taken. null if nothing was decided about any of them, because the
 * camera may tell the time of Tokyo.
 */
export const MOSTLY_DECIDED_AT = `iif(max(${DECIDED_AT}), round(avg(coalesce(${DECIDED_AT}, captured_at))), null)`

/** Returns an image as if nothing of these kinds had been decided about it. */
export function withoutDecisions(image: ImageRow, kinds: Decision[]): ImageRow {
  const since = sinceOf(image)
  const reading = readingOf(image)
  const left = { ...image }
  for (const what of kinds) {
    delete since[what]
    delete reading?.at?.[what]
    for (const column of columnsOf(what)) left[column] = null
  }
  return { ...left, since: JSON.stringify(since), told: reading ? JSON.stringify(reading) : null }
}

/** Merges images that turn out to be one photograph. The latest decision of each kind wins. */
export function latestDecisions(images: ImageRow[]): DecisionColumns & Pick<ImageRow, 'since' | 'told'> {
  const since: Since = {}
  const decided = {} as Record<keyof DecisionColumns, unknown>
  for (const what of DECISIONS) {
    const times = images.map(
      image => sinceOf(image)[what] ?? readingOf(image)?.at?.[what] ?? (isDecided(image, what) ? 0 : -1),
    )
    const latest = times.indexOf(Math.max(...times))
    if (times[latest]! > 0) since[what] = times[latest]
    for (const column of columnsOf(what)) decided[column] = images[latest]![column]
  }
  // A new record's files have not been read yet. Whatever they changed since the other records were read is later.
  const readings = images.flatMap(image => readingOf(image) ?? [])
  const first = readings.find(({ frameOfRaw }) => !frameOfRaw) ?? readings[0]
  const told = first ? JSON.stringify(withFormerSideFile(first, ...readings)) : null
  return { ...(decided as DecisionColumns), since: JSON.stringify(since), told }
}

/** Returns the decisions about an image in the form that files use. */
export function toFileDecisions(image: DecisionColumns & Pick<ImageRow, 'source' | 'rotation'>): FileDecisions {
  const { rating, color, tagged, hide, crop, turned, taken } = image
  const stored = storedOf(image)
  const chosen: Crop | null = crop && JSON.parse(crop)
  return {
    rating: rating ?? undefined,
    label: (color || undefined) as ColorLabel | undefined,
    pick: hide ? 'rejected' : tagged ? 'tagged' : (tagged ?? hide) === null ? undefined : 'none',
    crop: chosen ? cropToTell(chosen, stored) : undefined,
    turned: turned ? turnToTell(turned, stored) : undefined,
    taken: taken ?? undefined,
  }
}
const storedOf = ({ source, rotation }: Pick<ImageRow, 'source' | 'rotation'>): Stored => ({
  ...(JSON.parse(source ?? '{}') as Partial<Source>),
  rotation,
})

/**
 * Returns the columns for what a file says. They are null if it says nothing, or only repeats how the photograph is.
 */
export function toDecisionColumns(
  told: FileDecisions,
  image: Pick<ImageRow, 'source' | 'rotation' | 'capture_time'>,
): Partial<DecisionColumns> {
  const stored = storedOf(image)
  const decided: Partial<DecisionColumns> = {}
  if ('rating' in told) decided.rating = told.rating || null // cameras write "no stars" into each file
  if ('label' in told) decided.color = told.label ?? null
  if ('pick' in told) decided.tagged = told.pick ? Number(told.pick === 'tagged') : null
  if ('pick' in told) decided.hide = told.pick ? Number(told.pick === 'rejected') : null
  if ('crop' in told) decided.crop = told.crop ? JSON.stringify(cropToShow(told.crop, stored)) : null
  const turned = told.turned && turnToShow(told.turned, stored)
  if ('turned' in told) decided.turned = turned && turned !== image.rotation ? turned : null
  if ('taken' in told)
    decided.taken = told.taken?.slice(0, 19) === image.capture_time?.slice(0, 19) ? null : (told.taken ?? null)
  return decided
}
