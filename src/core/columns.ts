import { memoize } from './memoize.ts'
import { type Buckets, type Records, recordAt } from './records.ts'

/**
 * Makes a column: one value of each record, by place, for what must be known of all records at once. It reads only
 * changed records again, and keeps its reference while no value differs, so that nothing derived from it has to be
 * computed again. Each use needs its own column, since it remembers only one call.
 */
function column<T, A, Values extends Column>(
  create: (length: number) => Values,
  read: (record: T, argument: A, place: number) => Values[number],
): (records: Records<T>, argument: A) => Values {
  let seen: Buckets<T> = []
  let seenArgument: A
  let values = create(0)
  return (records, argument) => {
    const { buckets, ids } = records
    if (buckets === seen && argument === seenArgument) return values
    let next = values
    if (ids.length !== values.length) {
      next = create(ids.length)
      for (let place = Math.min(ids.length, values.length) - 1; place >= 0; place--) next[place] = values[place]!
    }
    const changed = argument === seenArgument ? changedPlaces(seen, buckets) : null // null: all places
    for (let at = 0; at < (changed ?? ids).length; at++) {
      const place = changed ? changed[at]! : at
      const value = read(recordAt(records, place)!, argument, place)
      if (next[place] === value) continue
      if (next === values) next = values.slice() as Values
      next[place] = value
    }
    seen = buckets
    seenArgument = argument
    values = next
    return values
  }
}

/**
 * Returns the places where two versions differ. The answer is remembered, because all columns ask in turn for the same
 * two.
 */
const changedPlaces = memoize((before: Buckets<unknown>, after: Buckets<unknown>): readonly number[] => {
  const places: number[] = []
  let place = 0
  for (let at = 0; at < after.length; at++) {
    const bucket = after[at]!
    const old = before[at]
    if (bucket === old) place += bucket.length
    else for (let n = 0; n < bucket.length; n++, place++) if (!old || bucket[n] !== old[n]) places.push(place)
  }
  return places
})

type Numbers = Uint8Array | Int8Array | Int32Array | Float64Array
type Column = Numbers | (string | undefined)[]

/** Makes a column of numbers. They must not be NaN, which equals nothing: use Infinity for a missing one. */
export function numberColumn<T, A, N extends Numbers>(
  kind: new (length: number) => N,
  read: (record: T, argument: A, place: number) => number,
): (records: Records<T>, argument: A) => N {
  return column<T, A, N>(length => new kind(length), read)
}

export function textColumn<T>(read: (record: T) => string): (records: Records<T>, argument: undefined) => string[] {
  return column<T, undefined, string[]>(length => new Array(length), read)
}

/** Groups of records that share a text (a scene, a camera), numbered in the order in which the texts first appear. */
export interface Groups {
  /** The group's number at each place, -1 for none. */
  readonly of: Int32Array
  readonly names: readonly string[]
  readonly numbers: ReadonlyMap<string, number>
}

export function groupColumn<T, A>(
  nameOf: (record: T, argument: A) => string | undefined,
): (records: Records<T>, argument: A) => Groups {
  const names = column<T, A, (string | undefined)[]>(length => new Array(length), nameOf)
  const numbered = memoize(numberGroups)
  return (records, argument) => numbered(names(records, argument))
}

function numberGroups(names: readonly (string | undefined)[]): Groups {
  const of = new Int32Array(names.length)
  const numbers = new Map<string, number>()
  let lastName: string | undefined
  let last = -1
  for (let place = 0; place < names.length; place++) {
    const name = names[place]
    // neighbours mostly belong to the same group
    if (name !== lastName) {
      last = name === undefined ? -1 : (numbers.get(name) ?? numbers.size)
      if (last === numbers.size) numbers.set(name!, last)
      lastName = name
    }
    of[place] = last
  }
  return { of, names: [...numbers.keys()], numbers }
}

/** Returns the column with `value` at those of the places that were empty. */
export function filledAt(column: Uint8Array, places: readonly number[], value: number): Uint8Array {
  const empty = places.filter(place => !column[place])
  if (!empty.length) return column
  const filled = column.slice()
  for (const place of empty) filled[place] = value
  return filled
}

export function allPlaces(length: number): Uint32Array {
  const places = new Uint32Array(length)
  for (let place = 0; place < length; place++) places[place] = place
  return places
}

/**
 * Returns the places that meet a condition, in their order. This is several times faster than `filter` of a typed
 * array.
 */
export function keepPlaces(places: Uint32Array, keep: (place: number) => boolean): Uint32Array {
  const kept = new Uint32Array(places.length)
  let length = 0
  for (let at = 0; at < places.length; at++) if (keep(places[at]!)) kept[length++] = places[at]!
  return length === places.length ? places : kept.slice(0, length)
}

/** The members of each group one after another: those of group g stand from `starts[g]` up to `starts[g + 1]`. */
export interface Members {
  readonly places: Uint32Array
  readonly starts: Uint32Array
}

/** Lists the members of each group in the given order. */
export function membersOf({ of, names }: Groups, order: Uint32Array): Members {
  const starts = new Uint32Array(names.length + 1)
  for (const place of order) if (of[place]! >= 0) starts[of[place]! + 1]!++
  for (let group = 0; group < names.length; group++) starts[group + 1]! += starts[group]!
  const next = starts.slice()
  const places = new Uint32Array(starts[names.length]!)
  for (const place of order) if (of[place]! >= 0) places[next[of[place]!]!++] = place
  return { places, starts }
}
