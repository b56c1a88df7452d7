import { type Buckets, perBucket, type Records, sameNumbers } from './records.ts'
import { remember } from './remember.ts'

export type Numbers = Uint8Array | Int32Array | Float64Array
type Kind<N extends Numbers> = new (length: number) => N

/**
 * One number of each record, by place. A change of one record computes one bucket, and when its number stays as it was
 * the column keeps its reference. One instance for each use.
 */
export function numberColumn<T, A, N extends Numbers>(
  kind: Kind<N>,
  numberOf: (record: T, argument: A, place: number) => number,
): (records: Records<T>, argument: A) => N {
  const parts = perBucket<T, A, N>((records, argument, firstPlace) => {
    const values = new kind(records.length)
    for (let at = 0; at < records.length; at++) values[at] = numberOf(records[at]!, argument, firstPlace + at)
    return values
  }, sameNumbers)
  const joined = remember((values: readonly N[], length: number) => {
    const all = new kind(length)
    let place = 0
    for (const part of values) {
      all.set(part, place)
      place += part.length
    }
    return all
  })
  return (records, argument) => joined(parts(records.buckets, argument), records.ids.length)
}

/** The same for texts. */
export function textColumn<T>(textOf: (record: T) => string): (records: Records<T>) => readonly string[] {
  const parts = perBucket<T, undefined, readonly string[]>(records => records.map(textOf), sameTexts)
  const joined = remember((texts: Buckets<string>) => texts.flat())
  return records => joined(parts(records.buckets, undefined))
}

/** Records that share a text (a scene, a camera), numbered in the order in which the texts first appear. */
export interface Groups {
  /** By place: the number of its group, -1 for none. */
  readonly of: Int32Array
  readonly names: readonly string[]
  readonly numbers: ReadonlyMap<string, number>
}
export const noGroups: Groups = { of: new Int32Array(0), names: [], numbers: new Map() }

export function groupColumn<T, A>(
  nameOf: (record: T, argument: A) => string | null | undefined,
): (records: Records<T>, argument: A) => Groups {
  const parts = perBucket<T, A, readonly (string | null | undefined)[]>(
    (records, argument) => records.map(record => nameOf(record, argument)),
    sameTexts,
  )
  const numbered = remember(numberGroups)
  return (records, argument) => numbered(parts(records.buckets, argument), records.ids.length)
}

function numberGroups(parts: Buckets<string | null | undefined>, length: number): Groups {
  const of = new Int32Array(length)
  const numbers = new Map<string, number>()
  let place = 0
  let lastName: string | null | undefined
  let last = -1
  for (const part of parts)
    for (const name of part) {
      // neighbours mostly belong together
      if (name !== lastName || place === 0) {
        last = name == null ? -1 : (numbers.get(name) ?? numbers.size)
        if (name != null && last === numbers.size) numbers.set(name, last)
        lastName = name
      }
      of[place++] = last
    }
  return { of, names: [...numbers.keys()], numbers }
}

function sameTexts(a: readonly unknown[], b: readonly unknown[]): boolean {
  return a.length === b.length && a.every((text, at) => text === b[at])
}

/** The members of each group one after another: those of group g stand from `starts[g]` up to `starts[g + 1]`. */
export interface Members {
  readonly places: Uint32Array
  readonly starts: Uint32Array
}

/** Keeps the order given within each group. */
export function membersOf({ of, names }: Groups, order: Uint32Array): Members {
  const starts = new Uint32Array(names.length + 1)
  for (const place of order) if (of[place]! >= 0) starts[of[place]! + 1]!++
  for (let group = 0; group < names.length; group++) starts[group + 1]! += starts[group]!
  const next = starts.slice()
  const places = new Uint32Array(starts[names.length]!)
  for (const place of order) if (of[place]! >= 0) places[next[of[place]!]!++] = place
  return { places, starts }
}
