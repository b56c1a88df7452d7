/**
 * Many records of one kind, of which one changes at a time. They lie in buckets of 256 in a fixed order, so that a
 * change copies one bucket and not the whole: the same cost for 100 records and for 50,000.
 */
export interface Records<T> {
  /** Changes only when records come or go. */
  readonly ids: readonly string[]
  readonly buckets: Buckets<T>
}
export type Buckets<T> = readonly (readonly T[])[]

const BITS = 8
const SIZE = 1 << BITS

export const noRecords: Records<never> = { ids: [], buckets: [] }

export function recordsOf<T extends { id: string }>(
  list: readonly T[],
  ids: readonly string[] = list.map(record => record.id),
): Records<T> {
  const buckets: (readonly T[])[] = []
  for (let at = 0; at < list.length; at += SIZE) buckets.push(list.slice(at, at + SIZE))
  return { ids, buckets }
}

/** Returns the place of a record, or undefined when there is no such record. */
export function placeOf({ ids }: Pick<Records<unknown>, 'ids'>, id: string): number | undefined {
  // callers mostly ask for thousands of records in a row
  if (ids[last + 1] === id) return ++last
  let places = placesById.get(ids)
  if (!places) {
    places = new Map()
    for (let place = 0; place < ids.length; place++) places.set(ids[place]!, place)
    placesById.set(ids, places)
  }
  const place = places.get(id)
  if (place === undefined || ids[place] !== id) return undefined
  last = place
  return place
}
const placesById = new WeakMap<readonly string[], Map<string, number>>()
/** The place that was found last. */
let last = -1

export function recordAt<T>(records: Records<T>, place: number): T | undefined {
  return records.buckets[place >> BITS]?.[place & (SIZE - 1)]
}

export function recordOf<T>(records: Records<T>, id: string): T | undefined {
  const place = placeOf(records, id)
  return place === undefined ? undefined : recordAt(records, place)
}

/**
 * Changes records by place, one after another; a later change sees the earlier ones. Copies only the buckets that hold
 * a changed record.
 */
export function editRecords<T>(
  records: Records<T>,
  edit: (change: (place: number, changed: (record: T) => T) => void) => void,
): Records<T> {
  const buckets = records.buckets.slice()
  let isChanged = false
  edit((place, changed) => {
    const at = place >> BITS
    const record = buckets[at]?.[place & (SIZE - 1)]
    if (!record) return
    const next = changed(record)
    if (next === record) return
    if (buckets[at] === records.buckets[at]) buckets[at] = buckets[at]!.slice()
    ;(buckets[at] as T[])[place & (SIZE - 1)] = next
    isChanged = true
  })
  return isChanged ? { ids: records.ids, buckets } : records
}

/** Visits each record that differs between two states of the same records. Buckets that were not copied are skipped. */
export function eachChanged<T>(before: Records<T>, after: Records<T>, visit: (before: T, after: T) => void): void {
  before.buckets.forEach((bucket, at) => {
    const changed = after.buckets[at]!
    if (changed === bucket) return
    for (let i = 0; i < bucket.length; i++) if (bucket[i] !== changed[i]) visit(bucket[i]!, changed[i]!)
  })
}

/**
 * Returns the newer records, but keeps the former buckets where no record has changed, so that nothing is drawn or
 * computed again.
 */
export function withoutCopies<T>(before: Records<T>, now: Records<T>): Records<T> {
  const buckets = now.buckets.map((bucket, at) => (areSame(before.buckets[at], bucket) ? before.buckets[at]! : bucket))
  const ids = areSame(before.ids, now.ids) ? before.ids : now.ids
  return ids === before.ids && areSame(before.buckets, buckets) ? before : { ids, buckets }
}
const areSame = (one: readonly unknown[] | undefined, other: readonly unknown[]) =>
  one?.length === other.length && other.every((value, at) => value === one[at])

/** Appends records. Full buckets stay as they are, and the index of places grows instead of being built again. */
export function addRecords<T extends { id: string }>(records: Records<T>, added: readonly T[]): Records<T> {
  if (!added.length) return records
  const full = records.ids.length >> BITS
  const { buckets } = recordsOf([...(records.buckets[full] ?? []), ...added])
  const ids = [...records.ids, ...added.map(record => record.id)]
  const places = placesById.get(records.ids)
  if (places) {
    for (let place = records.ids.length; place < ids.length; place++) places.set(ids[place]!, place)
    placesById.set(ids, places)
    placesById.delete(records.ids)
  }
  return { ids, buckets: [...records.buckets.slice(0, full), ...buckets] }
}

export function keepRecords<T extends { id: string }>(records: Records<T>, keep: (record: T) => boolean): Records<T> {
  const kept = records.buckets.flat().filter(keep)
  return kept.length === records.ids.length ? records : recordsOf(kept)
}

/** Some places in some order, as a view shows them. It keeps its reference while only the records change. */
export class Order {
  readonly places: Uint32Array
  #positions: Int32Array | undefined
  #searches = 0

  constructor(places: Uint32Array) {
    this.places = places
  }

  /** Returns the position of a place in this order, or -1. */
  positionOf(place: number): number {
    if (!this.#positions && this.#searches++ < FEW) return this.places.indexOf(place)
    this.#positions ??= positionsIn(this.places)
    return this.#positions[place] ?? -1
  }
}

/** This many searches take no longer than a table of all positions, and most orders are never asked more often. */
const FEW = 10

function positionsIn(places: Uint32Array): Int32Array {
  let highest = -1
  for (let position = 0; position < places.length; position++)
    if (places[position]! > highest) highest = places[position]!
  const positions = new Int32Array(highest + 1).fill(-1)
  for (let position = 0; position < places.length; position++) positions[places[position]!] = position
  return positions
}

/** The records of an order, readable like a list. Making one costs nothing. */
export class RecordList<T extends { id: string }> implements Iterable<T> {
  readonly records: Records<T>
  readonly order: Order

  constructor(records: Records<T>, order: Order) {
    this.records = records
    this.order = order
  }

  get length(): number {
    return this.order.places.length
  }

  at(position: number): T | undefined {
    const place = this.order.places[position]
    return place === undefined ? undefined : recordAt(this.records, place)
  }

  idAt(position: number): string | undefined {
    const place = this.order.places[position]
    return place === undefined ? undefined : this.records.ids[place]
  }

  /** Returns the position of a record in this list, or -1. */
  indexOf(id: string): number {
    const place = placeOf(this.records, id)
    return place === undefined ? -1 : this.order.positionOf(place)
  }

  *[Symbol.iterator](): Iterator<T> {
    for (const place of this.order.places) yield recordAt(this.records, place)!
  }
}
