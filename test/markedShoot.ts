import { readdir, readFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import sharp from 'sharp'
import { mkdir, rename, stat, utimes, writeFile } from '../platform/disk.ts'
import type { AssetResource, MetadataPatch } from '../platform/engine/contract.ts'
import { turnBox } from '../platform/engine/pictures/turn.ts'
import { jpegFile, rawFile, sensorFile } from './camera.ts'
import type { RunningEngine } from './engine.ts'

// A shoot for tests whose photographs can be recognised by their pictures alone. Whatever other programs do to names,
// times and metadata, it knows where each photograph is, and checks that the engine shows it with its own stars.

/** The decisions about a photograph. "" means that there is none. */
type Decisions = Record<(typeof KINDS)[number], string>
const KINDS = ['rating', 'color', 'pick', 'crop'] as const

export interface Photograph {
  number: number
  capturedAt: number
  pixels: Buffer
  jpeg: Buffer
  types: readonly Type[]
  /** Whether it is a scanned print, without a capture time. */
  isScan: boolean
  /** All decisions that were ever made, keyed by kind. The last one counts. */
  decided: Record<keyof Decisions, string[]>
  /**
   * The path at which the engine has seen it, and its decisions there. Undefined once it was moved; its copies don't
   * matter.
   */
  own?: { path: string; decisions: Decisions }
  /** The reason why an earlier decision may count, too, except at its own path. */
  either?: string
  /** Whether its copies, or its RAW file and JPEG, have decisions of their own, which are lost with them. */
  isSeveral?: true
  /** Whether another program has written stars into it. */
  isRated?: true
  /** Whether the photographer has deleted it in the program. */
  isDeleted?: boolean
}
type Type = 'JPG' | 'DNG' | 'NEF'
export interface File {
  /** The path below the shoot's folder. */
  name: string
  type: Type
  photograph: Photograph
  /** The picture in the file: the camera's, or a retouched one. */
  jpeg: Buffer
}
/** All files with the same name. */
export interface Shot {
  path: string
  files: File[]
  /** The names of its files, with the side file. */
  names: string[]
}
/** How a program has changed a picture before saving it. */
export interface Retouched {
  isCropped?: boolean
  /** Whether the stored picture is turned. It still looks the same, because its orientation was changed, too. */
  isTurned?: boolean
  /** Whether it was saved without metadata. */
  isBare?: boolean
}
/** The metadata that a program writes into a photograph or its side file. */
export interface Told {
  rating?: string
  keywords?: string
  /** When it was taken. */
  date?: string
}

export const WRONGS = {
  deleted: 'deleted that were not meant',
  vanished: 'nowhere on the disk',
  unlisted: 'not listed',
  foreign: 'with what was decided about others',
  lost: 'without what was decided',
  another: 'shown as another one',
} as const
export interface Fault {
  wrong: keyof typeof WRONGS
  detail: string
}

type Random = ReturnType<typeof randomFrom>
/** Returns random numbers, which are always the same for the same seed. */
export function randomFrom(seed: number) {
  let state = Math.imul(seed + 1, 0x9e3779b1)
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const below = (count: number) => Math.floor(next() * count)
  return {
    next,
    below,
    one: <Item>(items: readonly Item[]): Item => items[below(items.length)]!,
    /** Returns some of the items, but at least one. */
    some<Item>(items: readonly Item[], share = next()): Item[] {
      const found = items.filter(() => next() < share)
      return found.length ? found : items.slice(0, 1)
    },
  }
}

export interface Made {
  count: number
  types?: readonly Type[]
  /** Whether all photographs have the same size and time. */
  isBurst?: boolean
  /** Whether all files have the same size, as uncompressed ones do. */
  areOfOneSize?: boolean
  /** Whether all photographs have the same border, as from a photo booth. */
  isFramed?: boolean
  isScan?: boolean
  sideFiles?: boolean
}

export class MarkedShoot {
  readonly engine: RunningEngine
  readonly random: Random
  folder: string
  project = ''
  readonly photographs: Photograph[] = []
  #marks = new Map<string, Omit<File, 'name'>>()
  #lengths = new Set<number>()

  constructor(engine: RunningEngine, random: Random, folder = engine.photographs) {
    this.engine = engine
    this.random = random
    this.folder = folder
  }

  /** Takes photographs and writes them into a folder or onto a card. Their numbers begin with 1. */
  async shoot(
    { count, sideFiles = false, types = ['JPG'], isBurst = false, ...rest }: Made,
    folder = this.folder,
  ): Promise<void> {
    const made = { types, isBurst, areOfOneSize: isBurst, isFramed: false, isScan: false, ...rest }
    for (let at = 1; at <= count; at++) {
      const photograph = await this.#take(this.photographs.length + 1, made)
      this.photographs.push(photograph)
      const time = isBurst ? BEGINNING : photograph.capturedAt
      const path = join(folder, `IMG_${String(at).padStart(4, '0')}`)
      for (const type of types)
        await write(`${path}.${type}`, fileOf({ photograph, type, jpeg: photograph.jpeg }), time)
      if (!sideFiles || at % 3) continue
      const rating = String((at % 5) + 1)
      await write(`${path}.xmp`, textOf({ rating }), time)
      photograph.decided.rating.push(rating)
    }
  }

  async #take(number: number, made: Omit<Required<Made>, 'count' | 'sideFiles'>): Promise<Photograph> {
    const { isBurst, areOfOneSize, isFramed, isScan, types } = made
    const pixels = Buffer.alloc(WIDTH * HEIGHT * 3)
    for (let at = 0; at < pixels.length; at++) {
      const bar = Math.floor(((Math.floor(at / 3) % WIDTH) / WIDTH) * BARS)
      pixels[at] = ((number >> bar) & 1 ? 170 : 20) + this.random.below(isFramed ? 30 + number : 60)
    }
    const frame = isFramed ? FRAME : Buffer.of()
    const capturedAt = BEGINNING + number * (isBurst ? 10 : 7000)
    const height = HEIGHT + frame.length / WIDTH / 3
    const seen = sharp(Buffer.concat([frame, pixels]), { raw: { width: WIDTH, height, channels: 3 } })
    // Smaller ones are not shown from inside a RAW file, which then has to be developed.
    if (types.some(type => type !== 'JPG')) seen.resize(2 * WIDTH)
    const picture = await seen.jpeg({ optimiseCoding: !isFramed }).toBuffer()
    // Photographs with the same border are distinguished only by their length, so each needs its own.
    const isTaken = this.#lengths.size === this.#lengths.add(picture.length).size
    if (isFramed && isTaken) return await this.#take(number, made)
    const room = areOfOneSize ? Buffer.alloc(JPEG_SIZE - picture.length) : Buffer.of()
    const whole = Buffer.concat([picture.subarray(0, 2), segment(0xfe, room), picture.subarray(2)])
    const jpeg = isScan ? whole : jpegFile(whole, tagsOf(capturedAt))
    const decided = { rating: [''], color: [''], pick: [''], crop: [''] }
    const photograph: Photograph = { number, capturedAt, pixels, jpeg, types, isScan, decided }
    for (const type of types) this.#mark({ type, photograph, jpeg })
    return photograph
  }
  #mark(file: Omit<File, 'name'>, content = fileOf(file)): void {
    this.#marks.set(markOf(content), file)
  }

  // ------------------------------------------------------------------------------------------ files in the folder

  get trash(): string {
    return join(this.engine.home, 'share/Trash/files')
  }
  async filesIn(folder: string): Promise<File[]> {
    const names = await readdir(folder, { recursive: true }).catch(() => [])
    const files = names.sort().map(async name => {
      const file = this.#marks.get(markOf(await readFile(join(folder, name)).catch(() => Buffer.of())))
      return file ? [{ name, ...file }] : []
    })
    return (await Promise.all(files)).flat()
  }
  async shots(): Promise<Shot[]> {
    const files = (await this.filesIn(this.folder)).filter(({ name, type }) => name.endsWith(`.${type}`))
    const lying = new Set(await readdir(this.folder, { recursive: true }))
    return Array.from(Map.groupBy(files, pathOf), ([path, files]) => {
      const names = files.map(({ name }) => name)
      return { path, files, names: lying.has(`${path}.xmp`) ? [...names, `${path}.xmp`] : names }
    })
  }

  /** Retouches a photograph as another program does, and saves it as a JPEG: in its place, or with another `name`. */
  async retouch(
    { name: from, photograph }: File,
    { isCropped = false, isTurned = false, isBare = photograph.isScan }: Retouched = {},
    name = from,
  ): Promise<void> {
    // No two retouched pictures are alike.
    const picture = sharp(photograph.jpeg).linear(0.95 + this.random.next() / 10, this.random.below(11) - 5)
    if (isTurned) picture.rotate(90)
    if (isCropped) picture.extract({ left: 0, top: 0, width: WIDTH, height: HEIGHT / 2 })
    const saved = await picture.jpeg({ quality: 85 + this.random.below(10) }).toBuffer()
    const jpeg = isBare ? saved : jpegFile(saved, { ...tagsOf(photograph.capturedAt), orientation: isTurned ? 8 : 1 })
    const file = { type: 'JPG' as const, photograph, jpeg }
    this.#mark(file)
    await writeInto(this.folder, { name, ...file }, {}, from)
    if (photograph.either) photograph.isSeveral = true // its copies have other pictures now
    // The program drops its own crop then, as it would be applied twice.
    if (!isCropped) return
    photograph.decided.crop.push('')
    if (photograph.own) photograph.own.decisions.crop = ''
  }
  /** Converts a RAW file to a DNG file, as another program does. */
  async convert({ photograph }: File, name: string): Promise<void> {
    const jpeg = await sharp(photograph.jpeg).jpeg({ quality: 90 }).toBuffer()
    const content = rawFile(jpeg, tagsOf(photograph.capturedAt))
    this.#mark({ type: 'DNG', photograph, jpeg }, content)
    await write(join(this.folder, name), content)
    photograph.types = ['DNG']
  }

  // ------------------------------------------------------------------------------------------ the photographer

  async open(): Promise<void> {
    this.project = (await this.engine.openProject(this.folder, { generate_previews: false })).id
    await this.engine.scanned(this.project)
    await this.#isSeen()
  }
  /** Refreshes the shoot. Returns false if the engine takes it for another one. */
  async refresh(): Promise<boolean> {
    if (!(await this.shots()).length) return true // nothing is left to be read
    const { status } = await this.engine.ask('rescanProject', { params: { project: this.project } })
    if (status >= 300) return false
    await this.engine.scanned(this.project)
    await this.#isSeen()
    return true
  }
  async #isSeen(): Promise<void> {
    const shots = await this.shots()
    for (const photograph of this.photographs) {
      const [shot, ...others] = shots.filter(({ files }) => files.some(file => file.photograph === photograph))
      if (!shot || others.length || shot.files.length < photograph.types.length || photograph.either) continue
      const decisions = Object.fromEntries(KINDS.map(kind => [kind, photograph.decided[kind].at(-1)])) as Decisions
      photograph.own = { path: shot.path, decisions }
    }
  }
  /** Call this before you move photographs. `paths` are below the folder and have no extensions. */
  leave(paths: string[]): void {
    for (const photograph of this.photographs) if (paths.includes(photograph.own?.path ?? '')) delete photograph.own
  }

  /** Makes different decisions about most photographs, and none about the others. */
  async cull(): Promise<void> {
    const images = await this.engine.images(this.project)
    for (const image of images)
      if (this.random.next() < 0.85) await this.decide(image, this.decisionsFor((await this.seen(image))!))
  }
  decisionsFor({ number }: Photograph): Partial<Decisions> {
    const { one } = this.random
    return {
      rating: one(['1', '2', '3', '4', '5']),
      color: one(['Red', 'Yellow', 'Green', 'Blue', 'Purple']),
      pick: one(['rejected', 'rejected', 'tagged', '', '']),
      crop: String(number / 1000),
    }
  }

  /** Makes decisions about an image. They count for the photograph that it shows, even if it should show another. */
  async decide(image: AssetResource, decisions: Partial<Decisions>): Promise<void> {
    const photograph = await this.seen(image)
    if (!photograph) return
    const { rating, color, pick, crop } = decisions
    const attributes: MetadataPatch = {
      ...(rating !== undefined && { rating: rating || '0' }),
      ...(color !== undefined && { color: color as MetadataPatch['color'] }),
      ...(pick !== undefined && { hide: pick === 'rejected', tagged: pick === 'tagged' }),
      ...(crop !== undefined && { crop: crop ? { left: Number(crop), top: 0, right: 1, bottom: 1, angle: 0 } : null }),
    }
    const { body } = await this.engine.ask('bulkUpdateMetadata', {
      params: { project: this.project },
      body: { data: [{ type: 'metadata', id: image.id, attributes }] },
    })
    if (body.meta?.errors) return
    // The engine may not have read the stars in the file yet. If the file gets a new time, they count as later ones.
    if (photograph.isRated && rating !== undefined) {
      photograph.either ??= 'stars written into it, and given here'
      delete photograph.own
    }
    const { path, file_types } = image.attributes
    await this.note(photograph, decisions, relative(this.folder, path), file_types)
  }
  /**
   * Notes decisions about a photograph. If it is at several paths, each copy has its own decisions from now on. `types`
   * are the files that the image has. One may be missing if a RAW file and its JPEG have just met, or be gone already.
   */
  async note(
    photograph: Photograph,
    decisions: Partial<Decisions>,
    path: string,
    types: readonly string[] = photograph.types,
  ): Promise<void> {
    const lying = (await this.shots()).filter(({ files }) => files.some(file => file.photograph === photograph))
    const own = lying.flatMap(({ files }) => files).filter(file => file.photograph === photograph)
    const isWhole = own.every(({ type }) => types.includes(type))
    if (lying.length > 1 || !isWhole) {
      photograph.either ??= 'decided while it lay at several places'
      photograph.isSeveral = true
    }
    if (!isWhole) delete photograph.own
    if (photograph.own?.path === path) Object.assign(photograph.own.decisions, decisions)
    for (const kind of KINDS) if (decisions[kind] !== undefined) photograph.decided[kind].push(decisions[kind])
  }

  /** Returns the photograph that the engine shows for an image. */
  async seen({ id, attributes: { rotation = 1 } }: AssetResource): Promise<Photograph | undefined> {
    const answer = await this.engine.fetch(`/projects/${this.project}/assets/${id}/preview`)
    if (answer.status !== 200) return undefined
    const angle = { 3: 180, 6: 90, 8: 270 }[rotation] ?? 0 // pictures are kept as their files store them
    const upright = await sharp(Buffer.from(await answer.arrayBuffer()))
      .rotate(angle)
      .toBuffer()
    const picture = sharp(upright).resize(BARS, 1, { fit: 'fill', kernel: 'linear' })
    const bars = await picture.greyscale().raw().toBuffer()
    const number = bars.reduce((number, bar, at) => number | (Number(bar > 125) << at), 0)
    return this.photographs[number - 1]
  }

  async deleteRejects(): Promise<void> {
    const rejects = (await this.engine.images(this.project)).filter(({ attributes }) => attributes.hide)
    for (const photograph of this.photographs) {
      const { own, either, decided } = photograph
      if (own?.decisions.pick === 'rejected') delete photograph.own
      if (decided.pick.at(-1) === 'rejected') photograph.isDeleted = true
      else if (either && decided.pick.includes('rejected')) photograph.isDeleted = true
    }
    const data = rejects.map(({ id }) => ({ type: 'asset' as const, id }))
    await this.engine.ask('deleteAssets', { query: { _trash: true }, body: { data } })
  }

  // ------------------------------------------------------------------------------------------ checking

  /** Returns what is wrong with photographs. `elsewhere` are the folders into which other programs have moved some. */
  async faults(elsewhere: string[] = []): Promise<Map<Photograph, Fault>> {
    const faults = new Map<Photograph, Fault>()
    const tell = (photograph: Photograph, wrong: Fault['wrong'], detail: string) => {
      if (!faults.has(photograph)) faults.set(photograph, { wrong, detail })
    }
    const here = (await this.shots()).flatMap(({ files }) => files)
    const deleted = await this.filesIn(this.trash)
    for (const { photograph, type } of deleted) if (!photograph.isDeleted) tell(photograph, 'deleted', type)
    const others = (await Promise.all(elsewhere.map(folder => this.filesIn(folder)))).flat()
    const left = new Set([...here, ...deleted, ...others].map(({ photograph, type }) => `${photograph.number} ${type}`))
    for (const photograph of this.photographs)
      for (const type of photograph.types)
        if (!left.has(`${photograph.number} ${type}`)) tell(photograph, 'vanished', type)
    const lying = new Set(here.map(({ photograph, name }) => `${photograph.number} ${name}`))
    for (const photograph of this.photographs)
      for (const name of photograph.own ? photograph.types.map(type => `${photograph.own!.path}.${type}`) : [])
        if (!lying.has(`${photograph.number} ${name}`)) tell(photograph, 'deleted', `${name}, its copies were meant`)

    const images = new Map<string, AssetResource>()
    for (const image of await this.engine.images(this.project))
      for (const type of image.attributes.file_types) images.set(`${image.attributes.path}.${type}`, image)
    for (const file of here) {
      const { photograph, name } = file
      const image = images.get(join(this.folder, name))
      if (!image) tell(photograph, 'unlisted', name)
      const seen = image && (await this.seen(image))
      if (image && seen !== photograph) tell(photograph, 'another', `${name} shows ${seen?.number ?? 'nothing'}`)
      for (const kind of image ? KINDS : []) {
        const shown = decisionsOf(image!)[kind]
        const known = photograph.decided[kind]
        const own = photograph.own?.path === pathOf(file) ? photograph.own.decisions[kind] : undefined
        const isRight = own === undefined && photograph.either ? known.includes(shown) : shown === (own ?? known.at(-1))
        const detail = `${name} has the ${kind} "${shown}" after ${JSON.stringify(known)}, its own is "${own ?? ''}"`
        if (!isRight) tell(photograph, known.includes(shown) ? 'lost' : 'foreign', detail)
      }
    }
    // One of several copies must have the decision, unless that copy was deleted.
    const taken = new Set(others.map(({ photograph }) => photograph))
    for (const [photograph, files] of Map.groupBy(here, file => file.photograph)) {
      if (photograph.own || photograph.isDeleted || (photograph.isSeveral && taken.has(photograph))) continue
      const its = files.flatMap(({ name }) => images.get(join(this.folder, name)) ?? [])
      for (const kind of KINDS) {
        const last = photograph.decided[kind].at(-1)
        const mayGo = !last || last === 'rejected' // whoever rejects one copy wants to keep the others
        if (!mayGo && its.length && !its.some(image => decisionsOf(image)[kind]))
          tell(photograph, 'lost', `no copy has a ${kind}`)
      }
    }
    return faults
  }
}

function decisionsOf({ attributes }: AssetResource): Decisions {
  const { rating, color, tagged, hide, crop, rotation = 1 } = attributes
  const pick = hide ? 'rejected' : tagged ? 'tagged' : ''
  // The crop is told in the picture as stored, and decided in the upright one.
  return { rating: rating ? String(rating) : '', color, pick, crop: crop ? String(turnBox(crop, rotation).left) : '' }
}

// ------------------------------------------------------------------------------------------ files

const [WIDTH, HEIGHT] = [128, 96]
/** The number of dark and light bars in each picture. They show its number, which stays readable after every change. */
const BARS = 8
const JPEG_SIZE = 24_000
const inFrame = randomFrom(0)
const FRAME = Buffer.from(Array.from({ length: WIDTH * 4 * HEIGHT * 3 }, () => 95 + inFrame.below(60)))
const BEGINNING = Date.UTC(2026, 4, 16, 13)

export const pathOf = ({ name }: Pick<File, 'name'>) => name.slice(0, name.lastIndexOf('.'))

/** Returns the end of the picture's data, which no program changes when it writes into a photograph. */
const markOf = (file: Buffer) => file.toString('base64', file.length - 64)

const segment = (marker: number, content: Buffer) => {
  const head = Buffer.of(0xff, marker, 0, 0)
  head.writeUInt16BE(content.length + 2, 2)
  return Buffer.concat([head, content])
}

const tagsOf = (capturedAt: number) => ({ capturedAt, orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' })

function fileOf({ photograph: { capturedAt, pixels }, type, jpeg }: Omit<File, 'name'>, told?: Told): Buffer {
  if (type === 'NEF') return rawFile(jpeg, tagsOf(capturedAt)) // programs write beside it
  if (type === 'JPG') return told ? withMetadata(jpeg, told) : jpeg
  const xmp = told && textOf(told)
  return sensorFile(pixels, { width: WIDTH, height: HEIGHT }, jpeg, { ...tagsOf(capturedAt), xmp })
}
/** Returns a camera's JPEG with the metadata of another program. */
export function withMetadata(jpeg: Buffer, told: Told): Buffer {
  const at = 4 + jpeg.readUInt16BE(4) // behind the camera's own
  return Buffer.concat([jpeg.subarray(0, at), segment(0xe1, Buffer.from(`${XMP}\0${textOf(told)}`)), jpeg.subarray(at)])
}

const XMP = 'http://ns.adobe.com/xap/1.0/'
export const textOf = ({ rating, keywords = '', date }: Told) =>
  `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about="" xmlns:xmp="${XMP}" xmlns:dc="http://purl.org/dc/elements/1.1/"${rating ? ` xmp:Rating="${rating}"` : ''}
  xmlns:exif="http://ns.adobe.com/exif/1.0/"${date ? ` exif:DateTimeOriginal="${date}"` : ''}>
<dc:subject><rdf:Bag><rdf:li>${keywords}</rdf:li></rdf:Bag></dc:subject></rdf:Description></rdf:RDF></x:xmpmeta>`

/** Writes metadata into a photograph, as another program does. Those that it already has stay. */
export async function writeInto(folder: string, { name, ...held }: File, news: Told, from = name): Promise<void> {
  const file = join(folder, name)
  const text = await readFile(join(folder, from), 'latin1')
  const told = { rating: /xmp:Rating="(\d)"/.exec(text)?.[1], keywords: /<rdf:li>(.*?)</.exec(text)?.[1] }
  const { mtimeMs } = await stat(join(folder, from)) // it may be some moments ahead
  await write(`${file}.new`, fileOf(held, { ...told, ...news }), Math.max(Date.now(), mtimeMs + 20))
  await rename(`${file}.new`, file) // as most programs do
}

export const writeBeside = (folder: string, path: string, told: Told) =>
  write(join(folder, `${path}.xmp`), textOf(told))

async function write(path: string, content: string | Buffer, time = Date.now()): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  await writeFile(path, content)
  await utimes(path, time / 1000, time / 1000)
}
