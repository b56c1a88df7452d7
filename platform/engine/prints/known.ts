// What is known about photographs, and what tells them apart.
import { basename } from 'node:path'
import { JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../contract.ts'
import type { Shot } from '../folders/photographs.ts'
import { serialOf } from '../pictures/group/cameras.ts'
import { keyOf, type Note, type Notes, sizeAndTime } from './notes.ts'

/** When and by which camera a photograph was taken. */
export interface Origin {
  /** In milliseconds: when the camera took it, and the corrected time if there is one. Files may tell either. */
  moments: number[]
  model?: string | null
  serial?: string | null
}
export interface KnownPhotograph extends Origin {
  id: string
  path: string
  /** 0 while its files are in the folder. */
  gone: number
  /** The notes of its files from the last scan. */
  notes: Notes
  /** The prints of all files that it ever had, also of a RAW file that lies elsewhere by now. */
  prints: string[]
  /** Whether it has stars, or anything else that was decided. */
  isDecided?: boolean | number
  isRejected?: boolean | number
}
/** A shot in a folder, with the notes of its photographs. */
export interface FoundFiles extends Shot {
  notes: Notes
}
/** A photograph in a folder, with the known one that it is. */
export interface Match<Photograph extends KnownPhotograph = KnownPhotograph> extends Shot {
  /** Undefined for a new one. */
  photograph?: Photograph
  /** Known photographs that are one with it now: their files have joined it, or they were copies that were deleted. */
  joined?: Photograph[]
  /** The photograph that has the other file of its pair. They have different names or folders now, and share their stars. */
  half?: Photograph
}

/** A photograph's file in a folder. */
export interface FoundFile<Photograph extends KnownPhotograph = KnownPhotograph> {
  path: string
  type: string
  note: Note
  /** All files of this name. */
  beside: FoundFile<Photograph>[]
  /** The photographs that have, or had, its print. */
  owners: Photograph[]
  /** The photographs that had its name. */
  former: Photograph[]
  /** Only needed where nobody knows its print. */
  origin: Origin
  /** The photographs that it may be. */
  candidates: Photograph[]
  match?: Match<Photograph>
}

/** Returns what a type is replaced by: a RAW file by a converted one, a JPEG by a retouched one. */
export const kindOf = (type: string): 'RAW' | 'JPEG' | 'other' =>
  RAW_EXTENSIONS.includes(type.toUpperCase()) ? 'RAW' : JPEG_EXTENSIONS.includes(type.toUpperCase()) ? 'JPEG' : 'other'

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
export const secondsOf = ({ moments }: Origin): number[] => [
  ...new Set(moments.map(moment => Math.floor(moment / 1000))),
]

/** Whether a camera can be the one of a photograph. Some programs leave out its name or its number. */
export const isSameCamera = (one: Partial<Origin>, other: Partial<Origin>): boolean =>
  isSameText(one.model, other.model) && isSameText(serialOf(one), serialOf(other))
const isSameText = (one?: string | null, other?: string | null): boolean => !one || !other || one === other

/** Finds the known photographs that have a file, or had it. */
export class KnownPrints<Photograph extends KnownPhotograph> {
  #owners = new Map<string, Photograph[]>()

  constructor(known: Photograph[]) {
    for (const photograph of known) {
      const notes = Object.values(photograph.notes)
      const keys = new Set([...notes.flatMap(note => [keyOf(note), sizeAndTime(note)]), ...photograph.prints])
      // These files were only listed, held by another program, or only in a cloud. By now, they may have prints.
      for (const note of notes.filter(({ print }) => !print)) {
        if (note.file) keys.add(note.file)
        keys.add(`unread ${sizeAndTime(note)}`)
      }
      if (!notes.length && !photograph.gone) keys.add(photograph.path) // nobody has looked at it yet
      for (const key of keys) add(this.#owners, key, photograph)
    }
  }

  ownersOf(note: Note, path: string): Photograph[] {
    const find = (key: string) => this.#owners.get(key)
    // If the disk does not number its files for good, the names have to tell those of a burst apart.
    const alike = find(`unread ${sizeAndTime(note)}`) ?? []
    const inPlace = alike.filter(photograph => photograph.path === path)
    const named = inPlace.length ? inPlace : alike.filter(photograph => basename(photograph.path) === basename(path))
    const likely = alike.length > 1 ? named : alike
    // These come before its print: if only a copy has been read until now, the print leads to that.
    const listed = note.file === '' && inPlace.length ? inPlace : find(`${note.file}`)
    return listed ?? find(keyOf(note)) ?? (likely.length ? likely : find(path)) ?? []
  }
}

export function add<Key, Item>(map: Map<Key, Item[]>, key: Key, item: Item): void {
  const others = map.get(key)
  if (others) others.push(item)
  else map.set(key, [item])
}
