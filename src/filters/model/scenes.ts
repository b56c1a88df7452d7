import { collapseDuplicateStacks, type Stacks } from '../../assessments/model/stacks.ts'
import { filledAt, type Groups, keepPlaces, type Members } from '../../core/columns.ts'
import { Order } from '../../core/records.ts'

/** An entry of a scene list: a scene, or a series of images outside any scene (a "hole"). */
export type Scene =
  | { type: 'images'; sceneId: string; imageIds: readonly string[] }
  | { type: 'hole'; holeId: string; imageIds: readonly string[] }

/** Images grouped into scenes, as a list of entries. Each entry is created when it is first read. */
export class SceneList {
  readonly order: Order
  /** The position in the order at which each entry starts, followed by the end of the last one. */
  readonly starts: Uint32Array
  /** The scene of each entry, or -1 for a hole. */
  readonly sceneOf: Int32Array
  readonly #scenes: Groups
  readonly #ids: readonly string[]
  readonly #made: Scene[] = []

  constructor(ids: readonly string[], scenes: Groups, order: Uint32Array, starts: Uint32Array, sceneOf: Int32Array) {
    this.#ids = ids
    this.#scenes = scenes
    this.order = new Order(order)
    this.starts = starts
    this.sceneOf = sceneOf
  }

  get length(): number {
    return this.sceneOf.length
  }

  /** Returns the id of a scene or a hole. */
  idAt(index: number): string | undefined {
    const scene = this.sceneOf[index]
    if (scene === undefined) return undefined
    if (scene >= 0) return this.#scenes.names[scene]
    // there are never two holes in a row
    return `hole-after-${index ? this.#scenes.names[this.sceneOf[index - 1]!] : 'start'}`
  }

  /** Returns -1 if the scene is not in the list. */
  indexOf(id: string): number {
    const scene = this.#scenes.numbers.get(id)
    if (scene !== undefined) return this.sceneOf.indexOf(scene)
    return this.sceneOf.findIndex((entry, index) => entry < 0 && this.idAt(index) === id)
  }

  at(index: number): Scene | undefined {
    if (!(index >= 0 && index < this.length)) return undefined
    return (this.#made[index] ??= this.#make(index))
  }

  /** Returns the index of the entry that contains a place, or -1. */
  indexOfPlace(place: number): number {
    const position = this.order.positionOf(place)
    if (position < 0) return -1
    let low = 0
    let high = this.length - 1
    while (low < high) {
      const middle = (low + high + 1) >> 1
      if (this.starts[middle]! <= position) low = middle
      else high = middle - 1
    }
    return low
  }

  /**
   * Returns the images of all scenes in order. Images in holes are included only if they are in `kept`, or if there is no
   * scene: otherwise the screen would be empty.
   */
  imagesOrder(kept: readonly number[]): Order {
    if (!this.sceneOf.includes(-1) || this.sceneOf.every(scene => scene < 0)) return this.order
    const isKept = filledAt(new Uint8Array(this.#scenes.of.length), kept, 1)
    return new Order(keepPlaces(this.order.places, place => this.#scenes.of[place]! >= 0 || isKept[place] === 1))
  }

  /** Returns the same scenes with other images. */
  withPlaces(change: (places: Uint32Array, isScene: boolean) => Uint32Array): SceneList {
    const places = new Uint32Array(this.order.places.length)
    const starts = new Uint32Array(this.starts.length)
    let length = 0
    for (let index = 0; index < this.length; index++) {
      const kept = change(
        this.order.places.subarray(this.starts[index], this.starts[index + 1]),
        this.sceneOf[index]! >= 0,
      )
      places.set(kept, length)
      starts[index + 1] = length += kept.length
    }
    return new SceneList(this.#ids, this.#scenes, places.slice(0, length), starts, this.sceneOf)
  }

  *[Symbol.iterator](): Iterator<Scene> {
    for (let index = 0; index < this.length; index++) yield this.at(index)!
  }

  #make(index: number): Scene {
    const places = this.order.places.subarray(this.starts[index], this.starts[index + 1])
    const imageIds = Array.from(places, place => this.#ids[place]!)
    const id = this.idAt(index)!
    return this.sceneOf[index]! >= 0
      ? { type: 'images', sceneId: id, imageIds }
      : { type: 'hole', holeId: id, imageIds }
  }
}

interface Grouping {
  ids: readonly string[]
  scenes: Groups
  /** The order of all images. Scenes are sorted by their first image in it. */
  order: Uint32Array
  /** The images of each scene, in the order in which it shows them. */
  members: Members
  /** Which images pass the filters, indexed by place. Null lets all pass. */
  passing: Uint8Array | null
}

/** Groups the passing images into scenes. Images outside any scene form holes between them. */
export function groupImagesIntoScenes({ ids, scenes, order, members, passing }: Grouping): SceneList {
  const places = new Uint32Array(order.length)
  const most = 2 * scenes.names.length + 1 // a hole before and after each scene
  const starts = new Uint32Array(most + 1)
  const sceneOf = new Int32Array(most)
  const seen = new Uint8Array(scenes.names.length)
  let length = 0
  let entries = 0
  for (const place of order) {
    if (passing && !passing[place]) continue
    const scene = scenes.of[place]!
    if (scene < 0) {
      if (!entries || sceneOf[entries - 1]! >= 0) {
        sceneOf[entries] = -1
        starts[entries++] = length
      }
      places[length++] = place
    } else if (!seen[scene]) {
      seen[scene] = 1
      sceneOf[entries] = scene
      starts[entries++] = length
      for (let at = members.starts[scene]!; at < members.starts[scene + 1]!; at++) {
        const member = members.places[at]!
        if (!passing || passing[member]) places[length++] = member
      }
    }
  }
  starts[entries] = length
  const all = length === places.length ? places : places.slice(0, length)
  return new SceneList(ids, scenes, all, starts.slice(0, entries + 1), sceneOf.slice(0, entries))
}

/** Keeps only one image of each stack within the scenes. */
export function collapseScenes(scenes: SceneList, stacks: Stacks | null): SceneList {
  if (!stacks?.count) return scenes
  const chosen = new Int32Array(stacks.count).fill(-1)
  return scenes.withPlaces((places, isScene) => (isScene ? collapseDuplicateStacks(places, stacks, chosen) : places))
}

/** Sorts the images of each scene by rank. Images without a rank keep their places. */
export function rankMembers({ of }: Groups, { places, starts }: Members, ranks: Float64Array): Members {
  const isRanked = (at: number) => ranks[places[at]!] !== Number.POSITIVE_INFINITY
  const ranked = places.slice()
  const next = starts.slice()
  for (const place of byRank(places, ranks)) {
    const scene = of[place]!
    while (!isRanked(next[scene]!)) next[scene]!++
    ranked[next[scene]!++] = place
  }
  return { places: ranked, starts }
}

/** Sorts places by rank with a counting sort: ranks are small whole numbers, so one pass is enough. */
function byRank(places: Uint32Array, ranks: Float64Array): Uint32Array {
  const ranked = keepPlaces(places, place => ranks[place] !== Number.POSITIVE_INFINITY)
  let last = 0
  for (const place of ranked) last = Math.max(last, ranks[place]!)
  const starts = new Uint32Array(last + 2)
  for (const place of ranked) starts[ranks[place]! + 1]!++
  for (let rank = 1; rank <= last; rank++) starts[rank]! += starts[rank - 1]!
  const sorted = new Uint32Array(ranked.length)
  for (const place of ranked) sorted[starts[ranks[place]!]!++] = place
  return sorted
}
