// What was decided about a photograph is told in two places: here, and by its files, into which other programs write too.
import type { ColorLabel, Crop } from '../contract.ts'
import { cropToShow, cropToTell, type Stored, turnToShow, turnToTell } from '../pictures/toldTurn.ts'
import type { ImageRow, Source } from './images.ts'

/** What a file tells. Crop and turn are those of the picture as stored. */
export interface Told {
  rating?: number
  label?: ColorLabel
  pick?: 'tagged' | 'rejected' | 'none'
  crop?: Crop
  turned?: number
  /** As the page reads it: "2026-07-01T10:20:30.00+00:00". */
  taken?: string
}
export type Decision = keyof Told
export const DECISIONS = ['rating', 'label', 'pick', 'crop', 'turned', 'taken'] as const satisfies Decision[]

/** What the files of a photograph told when they were read or written last. */
export interface Reading {
  /** Of what read them. */
  version: number
  /** The photographs themselves. */
  own: Told
  /** The side file, as far as it says anything else; kept when it has gone, as it may come back. */
  side?: Told
  /** Its stamp; missing where there is none. */
  beside?: string
  /** When files told each anew, in milliseconds. */
  at?: Since
}
/** What a side file told that is not there now: as it may come with another file of the photograph, or a moment later. */
export const withFormerSide = (now: Reading, ...before: (string | null)[]): Reading => ({
  ...now,
  side: now.side ?? before.map(told => (told ? (JSON.parse(told) as Reading).side : undefined)).find(Boolean),
})
/** When each was decided here, in milliseconds; missing where a file has told it. */
export type Since = Partial<Record<Decision, number>>

export function isSame(what: Decision, one: Told = {}, other: Told = {}): boolean {
  if (what === 'crop') return areAlike(one.crop, other.crop)
  if (what === 'taken') return one.taken?.slice(0, 19) === other.taken?.slice(0, 19)
  return (one[what] || NOTHING[what]) === (other[what] || NOTHING[what])
}
const NOTHING: Partial<Record<Decision, unknown>> = { rating: 0, pick: 'none' }

const EDGES = ['left', 'top', 'right', 'bottom', 'angle'] as const
const areAlike = (one: Crop | undefined, other: Crop | undefined) =>
  one && other ? EDGES.every(edge => Math.abs(one[edge] - other[edge]) < 1e-4) : one === other

/** Programs write into side files also how the photograph lies, and when it was taken: that decides nothing. */
export function beyond(own: Told, told: Told): Told {
  const decided = { ...told }
  for (const what of ['turned', 'taken'] as const) if (isSame(what, told, own)) delete decided[what]
  return decided
}

/**
 * What files tell anew since they were read last, by other programs: of two of them, the one that was written later. What
 * was decided here later still holds. A side file that has gone takes nothing along. `since` goes on from there: what the
 * photograph itself tells is still to be written beside it, as what is decided here. `now` gets the times.
 */
export function toldAnew(before: Reading, now: Reading, written: Written, since: Since): Told {
  const news: Told = {}
  const places = written.own > written.side ? (['side', 'own'] as const) : (['own', 'side'] as const)
  const at: Since = { ...before.at }
  now.at = at
  for (const what of DECISIONS)
    for (const place of places) {
      const told = now[place]
      if (!told || isSame(what, before[place], told)) continue
      // Older than what it told last: it was put back from a backup.
      const isPutBack = place === 'own' && since[what] === at[what]
      if ((since[what] ?? 0) > written[place] && !isPutBack) continue
      Object.assign(news, { [what]: told[what] })
      at[what] = written[place]
      if (place === 'own') since[what] = written.own
      else delete since[what]
    }
  return news
}
/** When its photographs and its side file were written. */
export type Written = Record<'own' | 'side', number>

/** Of files that are read for the first time: copying gives them new times, which differ by moments. */
export function toldFirst({ own, side = {} }: Reading, written: Written): Told {
  const told = { ...own, ...withoutGaps(side) }
  if (written.own - written.side < COPIED_WITHIN_MS) return told
  const { rating, label, pick } = own
  return { ...told, ...withoutGaps({ rating: rating || undefined, label, pick }) }
}
const COPIED_WITHIN_MS = 60_000
const withoutGaps = (told: Told): Told =>
  Object.fromEntries(Object.entries(told).filter(([, value]) => value !== undefined))

// ------------------------------------------------------------------------------------------ in the database

export type Decided = Pick<ImageRow, 'rating' | 'color' | 'tagged' | 'hide' | 'crop' | 'turned' | 'taken'>

/** The decision that a column holds, or a part of it. */
export const DECISION_IN: Record<keyof Decided, Decision> = {
  rating: 'rating',
  color: 'label',
  tagged: 'pick',
  hide: 'pick',
  crop: 'crop',
  turned: 'turned',
  taken: 'taken',
}

/** Also that there is to be none of it. */
export const isDecided = (image: Decided, what: Decision): boolean =>
  columnsOf(what).some(column => image[column] !== null)
const columnsOf = (what: Decision) =>
  (Object.keys(DECISION_IN) as (keyof Decided)[]).filter(column => DECISION_IN[column] === what)

/** Two of them turn out to be one photograph: of each kind, what was decided later holds. */
export function latestOf(images: ImageRow[]): Decided & Pick<ImageRow, 'since' | 'told'> {
  const since: Since = {}
  const decided = {} as Record<keyof Decided, unknown>
  for (const what of DECISIONS) {
    const times = images.map(image => {
      const at: Since = JSON.parse(image.since ?? '{}')
      return at[what] ?? (isDecided(image, what) ? 0 : -1)
    })
    const latest = times.indexOf(Math.max(...times))
    if (times[latest]! > 0) since[what] = times[latest]
    for (const column of columnsOf(what)) decided[column] = images[latest]![column]
  }
  // Of a new record nobody has read the files: what they tell anew since the others were read is later.
  const [first, ...others] = images.flatMap(({ told }) => told ?? [])
  const told = first ? JSON.stringify(withFormerSide(JSON.parse(first), ...others)) : null
  return { ...(decided as Decided), since: JSON.stringify(since), told }
}

/** As files would tell what is decided here. */
export function asTold(image: Decided & Pick<ImageRow, 'source' | 'rotation'>): Told {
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

/** What the columns hold of that; null where a file tells nothing, or only how the photograph is. */
export function asDecided(told: Told, image: Pick<ImageRow, 'source' | 'rotation' | 'capture_time'>): Partial<Decided> {
  const stored = storedOf(image)
  const decided: Partial<Decided> = {}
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
