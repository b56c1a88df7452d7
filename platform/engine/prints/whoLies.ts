import { basename } from 'node:path'
import { JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../contract.ts'
import { isPhotograph } from '../folders/photographs.ts'
import { DELETED } from '../records/images.ts'
import { isOtherLength, keyOf, type Note, type Notes, pictureOf, sizeAndTime } from './notes.ts'

/** A photograph that is known, wherever its files lie by now. */
export interface Known {
  id: string
  path: string
  gone: number
  /** Of its files, as they were read last. */
  notes: Notes
  /** All that its files ever had: also that of a RAW file that lies elsewhere by now. */
  prints: string[]
  /** When it was taken, in milliseconds. */
  captured_at: number | null
}
/** What lies under one name: photographs and side files. */
export interface Shot {
  path: string
  types: string[]
  notes: Notes
}
/** A photograph, and which of the known ones it is, if any. */
export interface Lies<Image extends Known = Known> {
  path: string
  types: string[]
  image?: Image
  /** Known ones whose files came to it, or were copies of these: what was decided about them holds for it. */
  joined?: Image[]
  /** Its other half, which lies apart now: what was decided holds for both. */
  half?: Image
  /**
   * Nobody knows its print, but it lies where this photograph was, which is nowhere else: it may have been edited. Or it only
   * begins like this one.
   */
  perhaps?: Image
  /** Extensions of photographs that came to it and that nobody knows. */
  strange: string[]
}

interface Place<Image extends Known> {
  path: string
  types: string[]
  strange: string[]
  keys: string[]
  /** Sizes and times. */
  files: string[]
  /** That it may be. */
  images: Image[]
  /** Those of them that do not only begin like it. */
  alike?: Image[]
  /** Sizes and times, where nothing else is known of these. */
  guess?: string
  image?: Image
}

/**
 * Which known photograph lies at each place? The same print is the same photograph, whatever its name. Copies share one: then
 * path, name and order decide, those that were not deleted first.
 */
export function whoLies<Image extends Known>(known: Image[], shots: Shot[]): Lies<Image>[] {
  const index = new Index(known)
  const keysOf = ({ notes }: Image) => Object.values(notes).map(index.keyOf)
  const byPath = Map.groupBy(known, ({ path }) => path)
  const places = shots.flatMap(shot => photographsIn(shot, index))
  const taken = new Map<Image, Place<Image>>()
  const give = (place: Place<Image>, image: Image | undefined) => {
    if (!image || place.image || taken.has(image)) return
    taken.set(image, place)
    place.image = image
  }

  // Frames of a burst can have one size and time, which is all that earlier versions noted. New numbers leave their order.
  for (const its of Map.groupBy(
    places.filter(({ guess }) => guess),
    ({ guess }) => guess,
  ).values()) {
    const present = its[0]!.images.filter(({ gone }) => !gone)
    if (present.length < 2 || present.length !== its.length) continue
    present.sort((one, other) => (one.path < other.path ? -1 : 1))
    for (const [at, place] of its.entries()) give(place, present[at])
  }
  // Where photographs begin alike, those come first that go on alike, too.
  type IsIt = (image: Image, path: string) => boolean
  const isPresent: IsIt = ({ gone }) => !gone
  const isInPlace: IsIt = (image, path) => isPresent(image, path) && image.path === path
  const framed = places.filter(({ alike, images }) => alike && alike.length < images.length)
  for (const isIt of [isInPlace, isPresent, () => true])
    for (const place of framed)
      give(
        place,
        place.alike!.find(image => !taken.has(image) && isIt(image, place.path)),
      )
  // Copies that all got other names, or exchanged theirs, are told apart by their sizes and times.
  const isNamedAlike: IsIt = (image, path) => isPresent(image, path) && basename(image.path) === basename(path)
  for (const its of Map.groupBy(
    places.filter(({ image }) => !image),
    ({ keys }) => keys[0],
  ).values()) {
    const isHalf = ({ notes }: Image) => isRawAlone(its[0]!.types) && !isRawAlone(Object.keys(notes)) // the other one is shown
    const present = its[0]!.images.filter(image => !image.gone && !taken.has(image) && !isHalf(image))
    if (present.length < 2 || present.length !== its.length) continue
    for (const isIt of [isInPlace, isNamedAlike, isPresent])
      for (const place of its)
        give(
          place,
          present.find(image => !taken.has(image) && isIt(image, place.path) && isUnwritten(place, image)),
        )
  }
  const isItsFile = ({ keys, files }: Place<Image>, { notes }: Image) =>
    Object.values(notes).some(
      note => keys.includes(index.keyOf(note)) || (note.print === undefined && files.includes(sizeAndTime(note))),
    )
  for (const place of places) {
    const present = place.images.filter(image => !image.gone && !taken.has(image))
    const its = present.filter(image => isItsFile(place, image)) // its other half may have had this path
    give(
      place,
      byPath.get(place.path)?.findLast(image => (its.length ? its : present).includes(image)),
    )
  }
  // The half that is shown stays the photograph: the other one gets a record of its own.
  const left = places
    .filter(({ image }) => !image)
    .sort((one, other) => Number(isRawAlone(one.types)) - Number(isRawAlone(other.types)))
  const isLike: IsIt[] = [
    isNamedAlike,
    isPresent,
    (image, path) => image.gone !== DELETED && image.path === path,
    image => image.gone !== DELETED,
    (image, path) => image.path === path,
    () => true,
  ]
  /** The one that had its file until now. */
  const partedFrom = (place: Place<Image>) =>
    place.images.find(
      image =>
        !image.gone && keysOf(image).some(key => place.keys.includes(key)) && !hasSameFile(place, taken.get(image)),
    )
  for (const isIt of isLike)
    for (const place of left)
      give(
        place,
        // A copy that has gone does not come back for it.
        place.images.find(image => !taken.has(image) && isIt(image, place.path) && !(image.gone && partedFrom(place))),
      )

  const lying = new Map(places.flatMap(place => place.keys.map(key => [key, place])))
  const liesNowhere = (image: Image) => !taken.has(image) && !keysOf(image).some(key => lying.has(key))
  // A JPEG that was edited in its place is no half of the other photograph whose RAW file has its name.
  for (const { path, image, types, strange } of [...places]) {
    if (!image || Object.keys(image.notes).some(type => !kindOf(type))) continue
    const own = byPath.get(path)?.find(other => !other.gone && liesNowhere(other))
    for (const type of strange.filter(type => own?.notes[type])) {
      types.splice(types.indexOf(type), 1)
      strange.splice(strange.indexOf(type), 1)
      places.push({ path, types: [type], strange: [type], keys: [], files: [], images: [] })
    }
  }
  const joined = new Map<Place<Image>, Image[]>()
  for (const image of known) {
    const place =
      !image.gone &&
      !taken.has(image) &&
      (framed.find(({ alike }) => alike!.includes(image)) ??
        Object.values(image.notes)
          .map(note => note.print && lying.get(index.keyOf(note))) // others can have its size and time
          .find(Boolean))
    if (place && isOne(place, image)) joined.set(place, [...(joined.get(place) ?? []), image])
  }
  return places.map(place => {
    const { path, types, image, images, strange } = place
    const found = { path, types, image, joined: joined.get(place), strange }
    if (image && !isOne(place, image)) return { ...found, image: undefined, perhaps: image }
    if (image) return found
    if (images.length)
      return { ...found, half: partedFrom(place) ?? images.find(other => !hasSameFile(place, taken.get(other))) }
    const own = byPath.get(path)?.findLast(image => image.gone !== DELETED && liesNowhere(image))
    if (!own) return found
    taken.set(own, place)
    return keysOf(own).length ? { ...found, perhaps: own } : { ...found, image: own }
  })
}

const kindOf = (type: string) => RAW_EXTENSIONS.includes(type.toUpperCase())
const isRawAlone = (types: string[]) => types.filter(isPhotograph).every(kindOf)

/** Not only in one frame with it; a program may have added something to the end of a copy. */
const isOne = <Image extends Known>({ alike, image }: Place<Image>, other: Image): boolean =>
  !alike ||
  alike.includes(other) ||
  (image !== other && !!other.captured_at && other.captured_at === image?.captured_at)

const isUnwritten = <Image extends Known>({ files }: Place<Image>, { notes }: Image): boolean =>
  Object.values(notes).some(note => files.includes(sizeAndTime(note)))

/** Then it is a copy, or another frame of one size and time: not the other half. */
const hasSameFile = <Image extends Known>({ keys, guess }: Place<Image>, other?: Place<Image>): boolean =>
  keys.some(key => other?.keys.includes(key)) ||
  !!guess?.split(' ').some(sizeAndTime => other?.guess?.split(' ').includes(sizeAndTime))

/**
 * Prints of photographs in one frame, as from a photo booth: these begin alike. Not where only copies of one photograph go on
 * otherwise, nor where an earlier version did not note how much follows.
 */
function framesAmong(known: Known[]): Set<string> {
  const notes = known.flatMap(image =>
    Object.entries(image.notes).flatMap(([type, { print, rest }]) =>
      print && JPEG_EXTENSIONS.includes(type.toUpperCase()) ? { print, rest, moment: image.captured_at || image } : [],
    ),
  )
  const frames = new Set<string>()
  for (const [print, its] of Map.groupBy(notes, ({ print }) => print)) {
    const [first] = its
    const areOthers = its.some(({ rest, moment }) => rest !== first!.rest && moment !== first!.moment)
    if (areOthers && its.every(({ rest }) => rest !== undefined)) frames.add(print)
  }
  return frames
}

/** Finds the known photographs of a file. */
class Index<Image extends Known> {
  #frames: Set<string>
  #byKey = new Map<string, Image[]>()
  #byTime = new Map<string, Image[]>()

  constructor(known: Image[]) {
    this.#frames = framesAmong(known)
    const add = (map: Map<string, Image[]>, key: string, image: Image) => {
      const others = map.get(key)
      if (others) others.push(image)
      else map.set(key, [image])
    }
    const own = new Map(known.map(image => [image, new Set(Object.values(image.notes).map(this.keyOf))]))
    for (const [image, keys] of own) {
      for (const key of keys) add(this.#byKey, key, image)
      for (const key of new Set(Object.values(image.notes).map(sizeAndTime))) add(this.#byTime, key, image)
    }
    // Where both halves of a photograph have other names, each is itself first.
    for (const [image, keys] of own)
      for (const print of image.prints) if (!this.#frames.has(print) && !keys.has(print)) add(this.#byKey, print, image)
  }

  /** In one frame, how much follows counts, too. */
  keyOf = (note: Note): string => (this.#frames.has(keyOf(note)) ? pictureOf(note) : keyOf(note))

  /** A photograph that was edited in its place has several prints, too. */
  knowsOtherHalf({ notes, prints }: Image): boolean {
    const kinds = Object.keys(notes).map(kindOf)
    const isIt = (print: string, other: Image) =>
      Object.entries(other.notes).some(([type, note]) => note.print === print && !kinds.includes(kindOf(type)))
    return prints.some(print => this.#byKey.get(print)?.some(other => isIt(print, other)))
  }

  /** `isGuess`: by size and time, which frames of a burst may share. */
  find(note: Notes[string]): { images: Image[]; isGuess: boolean } | undefined {
    const own = note.print && this.#byKey.get(this.keyOf(note))
    if (own) return { images: own, isGuess: false }
    const images = (note.print === undefined ? this.#byTime : this.#byKey).get(sizeAndTime(note))
    return images && { images, isGuess: true }
  }
}

/** The JPEG of one photograph and the RAW file of another can have one name. */
function photographsIn<Image extends Known>({ path, types, notes }: Shot, index: Index<Image>): Place<Image>[] {
  const places: Place<Image>[] = []
  const strange: string[] = []
  for (const type of types.filter(isPhotograph)) {
    const note = notes[type]
    const { images, isGuess } = (note && index.find(note)) ?? {}
    if (!images) {
      strange.push(type)
      continue
    }
    const guess = isGuess ? sizeAndTime(note!) : undefined
    const place = places.find(place => place.images === images || place.images.some(image => images.includes(image)))
    const half =
      place ?? places.find(place => place.images.some(one => images.some(other => areHalves(one, other, index))))
    if (place && place.images !== images) place.images = place.images.filter(image => images.includes(image))
    else if (half && !place) half.images = [...half.images, ...images]
    if (half) {
      half.types.push(type)
      half.keys.push(index.keyOf(note!))
      half.files.push(sizeAndTime(note!))
      half.guess = half.guess && guess && `${half.guess} ${guess}`
    } else {
      const [keys, files] = [[index.keyOf(note!)], [sizeAndTime(note!)]]
      places.push({ path, types: [type], strange: [], keys, files, images, guess })
    }
  }
  for (const type of strange) {
    const place = places.find(({ types }) => !types.some(other => kindOf(other) === kindOf(type))) ?? places[0]
    if (place) {
      place.types.push(type)
      place.strange.push(type)
    } else places.push({ path, types: [type], strange: [type], keys: [], files: [], images: [] })
  }
  const others = types.filter(type => !isPhotograph(type))
  const owner = places.find(({ types }) => types.some(kindOf)) ?? places[0]
  owner?.types.push(...others)
  for (const place of places) {
    place.types.sort()
    const [type = '', ...more] = place.types.filter(isPhotograph)
    const note = notes[type]
    if (note?.print && !more.length)
      place.alike = place.images.filter(
        image => !Object.values(image.notes).some(known => isOtherLength(type, known, note)),
      )
  }
  return places
}

/** Of one exposure, in the RAW and in the JPEG file, which nobody has seen together yet. */
function areHalves<Image extends Known>(one: Image, other: Image, index: Index<Image>): boolean {
  if ([one, other].some(image => index.knowsOtherHalf(image))) return false
  const [its, others] = [one, other].map(({ notes }) => Object.keys(notes).map(kindOf))
  if (its!.some(kind => others!.includes(kind))) return false
  const second = ({ captured_at }: Known) => captured_at && Math.floor(captured_at / 1000)
  return !second(one) || !second(other) || second(one) === second(other)
}
