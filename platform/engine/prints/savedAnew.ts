// Programs that retouch, turn or convert a photograph save its picture anew, so its print is unknown. The moment at which the
// camera took it stays, and mostly its name.
import { readable } from '../folders/readable.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { DELETED, fullPath } from '../records/images.ts'
import {
  type FoundFiles,
  isSameCamera,
  isSameMoment,
  type KnownPhotograph,
  KnownPrints,
  kindOf,
  weightOf,
} from './match.ts'
import { keyOf, type Note } from './notes.ts'

/** A file whose print nobody knows. */
interface UnknownFile {
  path: string
  type: string
  note: Note
  /** When it was taken, if it tells that. */
  moments: number[]
  /** Undefined until its metadata have been read: before that, the moment is a whole second. */
  camera?: { model?: string | null; serial?: string | null }
  /** The photograph as which it is listed, if it was seen before its original was missing. */
  newcomer?: KnownPhotograph
}

/**
 * Finds out which known photographs the unknown files of a folder are, and adds their prints to the notes of these.
 */
export async function findSavedAnew<Known extends KnownPhotograph>(
  folder: string,
  known: Known[],
  found: FoundFiles[],
): Promise<void> {
  const contents = new Contents(known, found)
  const fileOf = ({ path, type }: UnknownFile) => `${fullPath(folder, path)}.${type}`
  const askable = contents.unknown.filter(file => !file.newcomer && (contents.hasLost || contents.near(file).length))
  const times = await readCaptureTimes(askable.map(fileOf))
  for (const file of askable) file.moments = listed(times.get(fileOf(file)))
  // Only fractions of the second tell the photographs of a burst apart: these take longer to read.
  const unclear = askable.filter(file => {
    const [one, ...others] = contents.takenWith(file)
    return one && (others.length || !contents.near(file).includes(one))
  })
  const read = await readMetadata(unclear.map(file => readable(fileOf(file))))
  for (const file of unclear) {
    const { capturedAt, shot } = read.get(readable(fileOf(file)))!
    if (capturedAt !== undefined) file.moments = [capturedAt]
    file.camera = { model: shot.model, serial: shot.serial }
  }
  contents.adopt()
}

/** The files of a folder, compared with the known photographs. */
export class Contents<Known extends KnownPhotograph> {
  readonly unknown: UnknownFile[]
  /** Whether any file of a photograph lies nowhere. */
  readonly hasLost: boolean
  #byPath: Map<string, Known[]>
  #bySecond: Map<number, Known[]>
  #notesAt: Map<string, Note[]>
  #unknownOf = new Map<number, UnknownFile[]>()
  #owners = new Map<Note, Known[]>()
  /** Where files lie, keyed by their prints. */
  #pathsOf: Map<string, string[]>

  constructor(known: Known[], found: FoundFiles[]) {
    const staying = known.filter(({ gone }) => gone !== DELETED)
    this.#byPath = Map.groupBy(staying, ({ path }) => path)
    this.#bySecond = bySecond(staying)
    this.#notesAt = new Map(found.map(({ path, notes }) => [path, Object.values(notes)]))
    const files = found.flatMap(({ path, notes }) => Object.values(notes).map(note => ({ path, key: keyOf(note) })))
    const byKey = Map.groupBy(files, ({ key }) => key)
    this.#pathsOf = new Map(Array.from(byKey, ([key, its]) => [key, its.map(({ path }) => path)]))
    const prints = new KnownPrints(known)
    this.hasLost = staying.some(photograph =>
      Object.keys(photograph.notes).some(type => this.#lostBy(photograph, type).length),
    )
    this.unknown = found.flatMap(({ path, notes }) =>
      Object.entries(notes).flatMap(([type, note]): UnknownFile | never[] => {
        const owners = prints.ownersOf(note, path)
        this.#owners.set(note, owners)
        if (note.print === undefined) return []
        if (!owners.length) return { path, type, note, moments: [] }
        const [newcomer, ...others] = owners
        const { moments, model, serial } = newcomer!
        const isNewcomer = this.hasLost && !others.length && !newcomer!.isDecided && newcomer!.path === path
        return isNewcomer ? { path, type, note, moments, camera: { model, serial }, newcomer } : []
      }),
    )
  }

  /** Returns the photographs that have other files of this name, then those that had the name. */
  near(file: UnknownFile): Known[] {
    return [...new Set([...this.#beside(file), ...(this.#byPath.get(file.path) ?? [])])]
  }
  #beside({ path, note }: UnknownFile): Known[] {
    return this.#notesAt.get(path)!.flatMap(other => (other === note ? [] : this.#owners.get(other)!))
  }
  /** Returns the photographs that were taken in the same second. */
  takenWith({ moments }: UnknownFile): Known[] {
    return moments.flatMap(moment => this.#bySecond.get(secondOf(moment)) ?? [])
  }

  /** Gives each unknown file to its photograph, if it has one. */
  adopt(): void {
    const adopted = new Map<Known, string[]>()
    this.#unknownOf = bySecond(this.unknown)
    // RAW files come first, so that a JPEG can join its own.
    const isJpeg = ({ type }: UnknownFile) => Number(kindOf(type) !== 'RAW')
    const owners = this.unknown
      .toSorted((one, other) => isJpeg(one) - isJpeg(other))
      .flatMap(file => {
        const owner = this.#ownerOf(file)
        if (owner) this.#owners.set(file.note, [owner])
        return owner ? { file, owner } : []
      })
    // Copies may have been saved again, too. A photograph gets one file of each kind, if possible the one with its path.
    const likelihood = ({ file, owner }: (typeof owners)[number]) => {
      const isInPlace = file.path === owner.path
      return weightOf([isInPlace && this.#beside(file).includes(owner), file.moments.length > 0, isInPlace])
    }
    for (const { file, owner } of owners.sort((one, other) => likelihood(other) - likelihood(one))) {
      owner.prints.push(keyOf(file.note))
      const lost = this.#lostBy(owner, file.type)
      const types = adopted.get(owner) ?? []
      const isInPlace = file.path === owner.path && !hasKind(types, file.type)
      if (!isInPlace && !lost.length && hasKind(Object.keys(owner.notes), file.type)) continue
      if (file.newcomer) Object.assign(file.newcomer, { notes: {}, prints: [] })
      for (const former of lost) delete owner.notes[former]
      owner.notes[file.type] = file.note
      adopted.set(owner, [...types, file.type])
    }
  }

  #ownerOf(file: UnknownFile): Known | undefined {
    const moved = this.#movedTo(file)
    if (file.newcomer) {
      const isConverted = !moved?.photograph.notes[file.type] // it has another extension
      // The same second is not enough, as in a burst. Whoever rejects an original may want to keep what was made of it.
      const isOwn = isConverted || (moved.moment === 'exactly' && !moved.photograph.isRejected)
      return isOwn ? moved?.photograph : undefined
    }
    const beside = new Set(this.#beside(file))
    const [best] = this.near(file)
      .map(photograph => {
        const moment = isSameMoment(photograph.moments, file.moments)
        const hasLost = this.#lostBy(photograph, file.type).length > 0
        const hadIt = hasKind(Object.keys(photograph.notes), file.type)
        const isInPlace = photograph.path === file.path && (moment === 'exactly' || !this.#hasLeft(photograph))
        // The weightiest reason comes first.
        const reasons = [
          moment === 'exactly',
          isInPlace && hadIt && beside.has(photograph),
          moment === 'perhaps',
          !photograph.gone,
          hasLost,
          beside.has(photograph),
          isInPlace,
        ]
        const isPossible = moment ?? (beside.has(photograph) || (hasLost && !photograph.gone))
        const isNear = isInPlace || beside.has(photograph)
        return { photograph, moment, weight: isNear && isPossible ? weightOf(reasons) : 0 }
      })
      .filter(({ weight }) => weight)
      .sort((one, other) => other.weight - one.weight)
    const isSure = best && (best.moment === 'exactly' || !moved || (best.moment && moved.moment !== 'exactly'))
    return (isSure ? best : (moved ?? best))?.photograph
  }

  /**
   * Returns the missing photograph of this moment: it was renamed, too. If the moment is only known to the second, there
   * must be no other one that is missing, and no other new file.
   */
  #movedTo({ camera, moments, type, note, newcomer }: UnknownFile) {
    if (!camera) return undefined
    const inSecond = moments
      .flatMap(moment => this.#bySecond.get(secondOf(moment)) ?? [])
      .filter(photograph => photograph !== newcomer)
    const missing = inSecond
      .map(photograph => ({ photograph, moment: isSameMoment(photograph.moments, moments) }))
      .filter(
        ({ photograph, moment }) => moment && isSameCamera(photograph, camera) && this.#lostBy(photograph, type).length,
      )
    const rivals = moments.flatMap(moment => this.#unknownOf.get(secondOf(moment))!)
    const isRival = (other: UnknownFile) =>
      other.note.print !== note.print && kindOf(other.type) === kindOf(type) && isSameMoment(other.moments, moments)
    // Of several copies, the one with stars stays.
    const weight = ({ moment, photograph }: (typeof missing)[number]) =>
      weightOf([moment === 'exactly', !!photograph.isDecided])
    const [found, ...others] = missing.sort((one, other) => weight(other) - weight(one))
    if (found?.moment === 'exactly') return found
    // It may as well be made of another one of that second, which is there: not of a copy or the other half.
    const isOther = ({ prints }: Known) => !prints.some(print => found?.photograph.prints.includes(print))
    return others.length || inSecond.some(isOther) || rivals.some(isRival) ? undefined : found
  }

  /** Whether a photograph has got the name of another one: copies have names of their own. */
  #hasLeft({ notes, path }: Known): boolean {
    const keys = Object.values(notes).map(keyOf)
    const isOther = (other: Known) =>
      other.path !== path && !Object.values(other.notes).some(note => keys.includes(keyOf(note)))
    return keys.some(key => this.#pathsOf.get(key)?.some(found => this.#byPath.get(found)?.every(isOther)))
  }

  /** Returns the extensions of a photograph's missing files, of the same kind as `type`. */
  #lostBy({ notes }: Known, type: string): string[] {
    return Object.keys(notes).filter(own => kindOf(own) === kindOf(type) && !this.#pathsOf.has(keyOf(notes[own]!)))
  }
}

const hasKind = (types: string[], type: string): boolean => types.some(own => kindOf(own) === kindOf(type))
const secondOf = (moment: number): number => Math.floor(moment / 1000)
const listed = <Item>(item: Item | undefined): Item[] => (item === undefined ? [] : [item])

function bySecond<Item extends { moments: number[] }>(items: Item[]): Map<number, Item[]> {
  const seconds = items.flatMap(item => Array.from(new Set(item.moments.map(secondOf)), second => ({ second, item })))
  const groups = Map.groupBy(seconds, ({ second }) => second)
  return new Map(Array.from(groups, ([second, its]) => [second, its.map(({ item }) => item)]))
}
