import { basename } from 'node:path'
import { JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../contract.ts'
import { isPhotograph, shownType } from '../folders/photographs.ts'
import { keyOf, type Note, type Notes, sizeAndTime } from './notes.ts'

export interface KnownPhotograph {
  id: string
  path: string
  /** 0 while its files are in the folder. */
  gone: number
  /** The notes of its files from the last scan. */
  notes: Notes
  /** The prints of all files that it ever had, also of a RAW file that lies elsewhere by now. */
  prints: string[]
  /** When the camera took it, in milliseconds, and the corrected time if there is one: files may tell either. */
  moments: number[]
  /** Whether it has stars, or anything else that was decided. */
  isDecided?: boolean | number
  isRejected?: boolean | number
  model?: string | null
  serial?: string | null
}
/** The files in a folder that have the same name. */
export interface FoundFiles {
  path: string
  /** Their extensions, also those of side files. */
  types: string[]
  notes: Notes
}
/** A photograph in a folder, with the known one that it is. */
export interface Match<Photograph extends KnownPhotograph = KnownPhotograph> {
  path: string
  types: string[]
  /** Undefined for a new one. */
  photograph?: Photograph
  /** Known photographs that are one with it now: their files have joined it, or they were copies that were deleted. */
  joined?: Photograph[]
  /** The photograph that has the other file of its pair. They have different names or folders now, and share their stars. */
  half?: Photograph
}

interface Place<Photograph> {
  path: string
  types: string[]
  notes: Notes
  /** The photographs that have, or had, one of its files. */
  candidates: Photograph[]
  photograph?: Photograph
}

/**
 * The reasons for which a known photograph is the one that lies at a place. Copies share their prints, so there can be several.
 * The first reason that tells two photographs apart decides: a new rule is a new row here.
 */
const REASONS: ((place: Place<KnownPhotograph>, photograph: KnownPhotograph) => number | boolean)[] = [
  (place, photograph) => place.path === photograph.path && sharedFiles(place, photograph).length > 0, // it was left alone
  (place, photograph) => sharedFiles(place, photograph).length,
  (place, photograph) => place.path === photograph.path,
  (place, photograph) => shownKey(place) === shownKey(photograph), // its other half gets a record of its own
  (place, photograph) => sharedFiles(place, photograph).some(([now, before]) => wasThere(now, before)),
  (place, photograph) => basename(place.path) === basename(photograph.path),
  (place, photograph) => sharedFiles(place, photograph).some(([one, other]) => sizeAndTime(one) === sizeAndTime(other)),
]

/** Returns which known photograph lies at each place of a folder. The same print is the same photograph, whatever its name. */
export function matchPhotographs<Photograph extends KnownPhotograph>(
  known: Photograph[],
  found: FoundFiles[],
): Match<Photograph>[] {
  const prints = new KnownPrints(known)
  const pathsOf = new Map<string, Set<string>>()
  for (const { path, notes } of found)
    for (const note of Object.values(notes)) {
      const paths = pathsOf.get(keyOf(note))
      if (paths) paths.add(path)
      else pathsOf.set(keyOf(note), new Set([path]))
    }
  const places = found.flatMap(files => placesIn(files, prints, pathsOf))
  const pairs = places
    .flatMap(place =>
      place.candidates.map(photograph => ({
        place,
        photograph,
        weight: weightOf(REASONS.map(reason => reason(place, photograph))),
      })),
    )
    .sort((one, other) => other.weight - one.weight)
  const taken = new Map<Photograph, Place<Photograph>>()
  const give = ({ place, photograph }: (typeof pairs)[number]) => {
    if (place.photograph || taken.has(photograph)) return
    place.photograph = photograph
    taken.set(photograph, place)
  }
  for (const pair of pairs) if (!pair.photograph.gone) give(pair)

  const halves = new Map<Place<Photograph>, Photograph>()
  const findHalves = () => {
    for (const { place, photograph } of pairs)
      if (!place.photograph && !halves.has(place) && isHalfOf(place, taken.get(photograph)))
        halves.set(place, photograph)
  }
  findHalves()
  // If the other file of a pair is there, a file belongs to that photograph and does not bring back a deleted copy.
  for (const pair of pairs) if (!halves.has(pair.place)) give(pair)
  findHalves()

  const placeOf = new Map(places.flatMap(place => Object.values(place.notes).map(note => [note.print, place])))
  const joined = new Map<Place<Photograph>, Photograph[]>()
  for (const photograph of known) {
    if (photograph.gone || taken.has(photograph)) continue
    const place = Object.values(photograph.notes)
      .map(({ print }) => print && placeOf.get(print))
      .find(Boolean)
    if (place) joined.set(place, [...(joined.get(place) ?? []), photograph])
  }
  return places.map(place => ({
    path: place.path,
    types: place.types,
    photograph: place.photograph,
    joined: joined.get(place),
    half: halves.get(place),
  }))
}

/** Returns a number in which each reason weighs more than all that follow. */
export const weightOf = (reasons: (number | boolean)[]): number =>
  reasons.reduce<number>((weight, reason) => 4 * weight + Math.min(3, Number(reason)), 0)

const sharedFiles = ({ notes }: Place<KnownPhotograph>, photograph: KnownPhotograph): [Note, Note][] =>
  Object.values(notes).flatMap(note => {
    const own = Object.values(photograph.notes).find(other => keyOf(other) === keyOf(note))
    return own ? [[note, own]] : []
  })
/** Whether a file can be the one that was noted, under another name: copies that were made since are younger. */
const wasThere = ({ birthtimeMs }: Note, before: Note): boolean =>
  birthtimeMs !== undefined && birthtimeMs <= before.ctimeMs
const shownKey = ({ notes }: { notes: Notes }): string | undefined => {
  const note = notes[shownType(Object.keys(notes))]
  return note && keyOf(note)
}

/** Whether a place has the RAW file of a photograph, and another one its JPEG. A copy has the same kind of file. */
function isHalfOf({ types }: Place<KnownPhotograph>, other: Place<KnownPhotograph> | undefined): boolean {
  const kinds = new Set(other?.types.map(kindOf))
  return !!other && !types.filter(isPhotograph).some(type => kinds.has(kindOf(type)))
}

/** Returns what a type is replaced by: a RAW file by a converted one, a JPEG by a retouched one. */
export const kindOf = (type: string): 'RAW' | 'JPEG' | 'other' =>
  RAW_EXTENSIONS.includes(type.toUpperCase()) ? 'RAW' : JPEG_EXTENSIONS.includes(type.toUpperCase()) ? 'JPEG' : 'other'

// ------------------------------------------------------------------------------------------ two photographs of one name

/** The JPEG of one photograph and the RAW file of another can have one name: then there are two places. */
function placesIn<Photograph extends KnownPhotograph>(
  { path, types, notes }: FoundFiles,
  prints: KnownPrints<Photograph>,
  pathsOf: Map<string, Set<string>>,
): Place<Photograph>[] {
  const places: Place<Photograph>[] = []
  /** Whether another file of the photograph lies elsewhere. */
  const isParted = ({ notes: own, prints }: Photograph) =>
    [...prints, ...Object.values(own).map(keyOf)].some(key => {
      const paths = pathsOf.get(key)
      return !!paths && !paths.has(path)
    })
  const areOne = (one: Photograph, other: Photograph) => {
    const isSame = isSameMoment(one.moments, other.moments)
    return isSame === 'exactly' || (isSame !== false && !isParted(one) && !isParted(other))
  }
  for (const type of types.filter(type => isPhotograph(type) && notes[type])) {
    const note = notes[type]!
    const owners = prints.ownersOf(note, path)
    const place =
      places.find(({ candidates }) => candidates.some(one => owners.includes(one))) ??
      places.find(({ candidates }) => !candidates.length && !owners.length) ??
      places.find(({ candidates }) => candidates.some(one => owners.some(other => areOne(one, other))))
    if (place) {
      place.types.push(type)
      place.notes[type] = note
      place.candidates = [...new Set([...place.candidates, ...owners])]
    } else places.push({ path, types: [type], notes: { [type]: note }, candidates: owners })
  }
  const owner = places.find(place => place.types.some(type => kindOf(type) === 'RAW')) ?? places[0]
  owner?.types.push(...types.filter(type => !isPhotograph(type)))
  for (const place of places) place.types.sort()
  return places
}

/**
 * Whether two photographs were taken at the same moment; undefined where one of them does not say. Many programs and some
 * cameras leave out the fractions of a second: then it is "perhaps" the same.
 */
export function isSameMoment(some: number[], others: number[]): 'exactly' | 'perhaps' | false | undefined {
  if (!some.length || !others.length) return undefined
  const pairs = some.flatMap(one => others.map(other => [one, other] as const))
  if (pairs.some(([one, other]) => one === other && one % 1000)) return 'exactly'
  const isPerhaps = ([one, other]: (typeof pairs)[number]) =>
    Math.floor(one / 1000) === Math.floor(other / 1000) && !(one % 1000 && other % 1000)
  return pairs.some(isPerhaps) && 'perhaps'
}

/** Whether a camera can be the one of a photograph. Not all programs leave its name and number in a file. */
export const isSameCamera = (
  photograph: Pick<KnownPhotograph, 'model' | 'serial'>,
  { model, serial }: Pick<KnownPhotograph, 'model' | 'serial'>,
): boolean => isSameText(photograph.model, model) && isSameText(photograph.serial, serial)
const isSameText = (one?: string | null, other?: string | null): boolean => !one || !other || one === other

/** Finds the known photographs that have a file, or had it. */
export class KnownPrints<Photograph extends KnownPhotograph> {
  #byKey = new Map<string, Photograph[]>()
  #bySizeAndTime = new Map<string, Photograph[]>()
  #unread = new Map<string, Photograph[]>()

  constructor(known: Photograph[]) {
    for (const photograph of known) {
      const notes = Object.values(photograph.notes)
      for (const key of new Set([...notes.map(keyOf), ...photograph.prints])) add(this.#byKey, key, photograph)
      for (const key of new Set(notes.map(sizeAndTime))) add(this.#bySizeAndTime, key, photograph)
      if (!notes.length && !photograph.gone) add(this.#unread, photograph.path, photograph)
    }
  }

  ownersOf(note: Note, path: string): Photograph[] {
    const same = this.#byKey.get(keyOf(note)) ?? this.#byKey.get(sizeAndTime(note))
    const maybeSame = note.print === undefined ? this.#bySizeAndTime.get(sizeAndTime(note)) : undefined
    return same ?? maybeSame ?? this.#unread.get(path) ?? []
  }
}

function add<Item>(map: Map<string, Item[]>, key: string, item: Item): void {
  const others = map.get(key)
  if (others) others.push(item)
  else map.set(key, [item])
}
