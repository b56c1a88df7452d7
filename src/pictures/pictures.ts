import type { Rect } from '../core/geometry.ts'
import { reportError } from '../core/log.ts'
import type { Picture } from './decode.worker.ts'
import { Decoder, type Wanted } from './decoder.ts'
import { contains, fitInside } from './geometry.ts'
import {
  imageCacheKey,
  imageOfKey,
  keyInRoom,
  type PictureOf,
  type Room,
  roomKey,
  styleOfKey,
} from './imageCacheKey.ts'

/** The one on the screen, one that may be seen any moment, or one that lies further ahead. */
export type Need = 'active' | 'soon' | 'ahead'
export type AddressOf = (image: PictureOf, need: Need) => string

interface PicturesOptions {
  threads: number
  /** How many a thread has in hand; it works on a few of them at once. */
  jobsEach: number
  /** How many stay in memory at most, however much of it there is. */
  most: number
  /** Their addresses give whole files. */
  isWhole?: boolean
}

interface Preparing {
  /** That much of each will do. */
  partOf?: (image: PictureOf) => Rect | null
  /** Of all after so many, any picture will do: another size, or one that the engine has made anew since. */
  exact?: number
}

const RETRY_MS = 1000
/** What HTTP says when nothing came in time. */
const LATE = 408
const BYTES_PER_PIXEL = 4

/**
 * Decoded pictures at the size at which they are shown. `prepare` names those that must lie ready, most wanted first;
 * the rest stay while there is room, the longest unused go first.
 */
export class Pictures {
  readonly #addressOf: AddressOf
  readonly #most: number
  readonly #isWhole: boolean
  readonly #decoder: Decoder<string>
  readonly #ready = new Map<string, Picture>()
  readonly #failed = new Set<string>()
  readonly #latest = new Map<string, string>()
  readonly #listeners = new Set<(imageId: string) => void>()
  #budget = Number.POSITIVE_INFINITY
  #bytes = 0
  /** What one takes: known when the first has been decoded. */
  #bytesEach = 0
  #room: Room | null = null
  #prepared: readonly PictureOf[] = []
  /** Those that views of their own show. */
  readonly #guests = new Set<PictureOf>()
  /** Both, the one on the screen first. */
  #wanted: readonly PictureOf[] = []
  #preparing: Preparing = {}
  /** As many of the wanted ones as fit, by id; read when somebody asks. */
  #needed: { count: number; images: Map<string, PictureOf> } | undefined
  #kept: ReadonlySet<string> = new Set()
  #retrying: ReturnType<typeof setTimeout> | undefined

  constructor(addressOf: AddressOf, { threads, jobsEach, most, isWhole = false }: PicturesOptions) {
    this.#addressOf = addressOf
    this.#most = most
    this.#isWhole = isWhole
    this.#decoder = new Decoder(threads, jobsEach, (key, answer) => this.#take(key, answer))
  }

  get bytes(): number {
    return this.#bytes
  }

  /** How long one takes, in milliseconds. */
  get latency(): number {
    return this.#decoder.latency
  }

  /** The room that pictures are made for, `own`: each keeps all its pixels. The old ones stand in until they are made anew. */
  resize(room: Room): void {
    if (roomKey(room) === roomKey(this.#room)) return
    this.#keepFitting(room)
    this.#room = room
    this.#bytesEach = 0
    this.#failed.clear()
    this.prepare(this.#prepared, this.#preparing)
  }

  /** In a room that has only become wider or narrower, most pictures are as large as before. */
  #keepFitting(room: Room): void {
    const former = this.#room
    if (!former || former === 'own' || room === 'own') return
    for (const [key, picture] of [...this.#ready]) {
      const next = keyInRoom(key, former, room)
      const isFitting = roomKey(fitInside(picture.size, former)) === roomKey(fitInside(picture.size, room))
      if (next === key || !isFitting || picture.part || picture.cutOuts) continue
      this.#ready.delete(key)
      this.#ready.set(next, picture)
      const imageId = imageOfKey(key)
      if (this.#latest.get(imageId) === key) this.#latest.set(imageId, next)
    }
  }

  /** What the machine allows. */
  allow({ bytes = this.#budget, loads = 0 }: { bytes?: number; loads?: number }): void {
    this.#budget = bytes
    this.#decoder.growTo(loads)
    this.prepare(this.#prepared, this.#preparing)
    this.#makeRoom()
  }

  /** The picture as asked for, or null: it is not ready yet. */
  get(image: PictureOf): Picture | null {
    const picture = this.peek(image)
    if (!picture) return null
    const key = this.#key(image)
    this.#ready.delete(key) // the last used stands last
    this.#ready.set(key, picture)
    return picture
  }

  /** The same for what nobody sees yet: it stays no longer than it would. */
  peek(image: PictureOf): Picture | null {
    return this.#ready.get(this.#key(image)) ?? null
  }

  /** Any picture of this image, of another size or an older one: better than none. */
  standIn(imageId: string): Picture | null {
    return this.#ready.get(this.#latest.get(imageId) ?? '') ?? null
  }

  /** Whether there is one to stand in. */
  has(imageId: string): boolean {
    return this.#latest.has(imageId)
  }

  /** Whether what stands in is drawn in the style that is wanted. */
  hasStyleOf({ id, styleId = '' }: PictureOf): boolean {
    return styleOfKey(this.#latest.get(id) ?? '') === styleId
  }

  /** Whether the engine said that there is no such picture. */
  hasFailed(image: PictureOf): boolean {
    return this.#failed.has(this.#key(image))
  }

  /** Replaces what must lie ready, most wanted first. */
  prepare(images: readonly PictureOf[], preparing: Preparing = {}): void {
    this.#prepared = images
    this.#wanted = this.#guests.size ? [...images.slice(0, 1), ...this.#guests, ...images.slice(1)] : images
    this.#preparing = preparing
    this.#needed = undefined
    if (!this.#room) return
    const missing = new Map(this.#missing().map(wanted => [wanted.key, wanted]))
    // as long as any of these is missing, the others give way
    const isWanted = (key: string) => missing.has(key) || (!missing.size && this.#isNeeded(key))
    this.#decoder.want(this.#inTurn(missing.values()), isWanted)
  }

  /** A view shows this one too, wherever it stands. Gives what ends it. */
  invite(image: PictureOf): () => void {
    this.#guests.add(image)
    this.prepare(this.#prepared, this.#preparing)
    return () => {
      this.#guests.delete(image)
      this.prepare(this.#prepared, this.#preparing)
    }
  }

  #missing(): Wanted<string>[] {
    const { partOf = () => null, exact = this.#most } = this.#preparing
    return this.#wanted.slice(0, Math.min(exact, this.#affordable())).flatMap((image, place) => {
      const key = this.#key(image)
      const part = partOf(image)
      const ready = this.#ready.get(key)
      const isEnough = ready && (!ready.part || (part && contains(ready.part, part)))
      return isEnough || this.#failed.has(key) ? [] : this.#jobFor(image, key, place === 0 ? 'active' : 'soon', part)
    })
  }

  /** Then the many of which any picture will do. Nobody waits for these: they pause while the engine is away. */
  *#inTurn(missing: Iterable<Wanted<string>>): Generator<Wanted<string>> {
    yield* missing
    const { exact = this.#most } = this.#preparing
    for (let place = exact; place < Math.min(this.#wanted.length, this.#affordable()) && !this.#retrying; place++) {
      const image = this.#wanted[place]!
      if (this.has(image.id)) continue
      const key = this.#key(image)
      if (!this.#failed.has(key)) yield this.#jobFor(image, key, 'ahead')
    }
  }

  #jobFor(image: PictureOf, key: string, need: Need, part: Rect | null = null): Wanted<string> {
    const { rotation, crop, cutOuts } = image
    const room = this.#room === 'own' ? null : this.#room
    const url = this.#addressOf(key === imageCacheKey(image, this.#room) ? image : plain(image), need)
    const urgent = need === 'active'
    return {
      key,
      job: { url, room, rotation, crop, part: part && withMargin(part), cutOuts, urgent, isWhole: this.#isWhole },
    }
  }

  /** The pictures of these images stay while there is any other to make room. */
  keep(imageIds: Iterable<string>): void {
    this.#kept = new Set(imageIds)
  }

  /** Gives back the memory of all that is not wanted. */
  release(): void {
    for (const key of [...this.#ready.keys()]) if (!this.#isNeeded(key)) this.#drop(key)
  }

  /** Asks again for what failed, after the engine came back. */
  retry(): void {
    this.#failed.clear()
    this.prepare(this.#prepared, this.#preparing)
  }

  /** Calls back with the id of each image whose picture became ready or turned out not to exist. */
  onChange = (listener: (imageId: string) => void): (() => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  /** A style that the engine does not know, or not for this file, leaves the photograph as it was taken. */
  #key(image: PictureOf): string {
    const key = imageCacheKey(image, this.#room)
    return image.styleId && this.#failed.has(key) ? imageCacheKey(plain(image), this.#room) : key
  }

  #take(key: string, answer: Picture | number): void {
    const imageId = imageOfKey(key)
    if (typeof answer !== 'number') {
      this.#drop(key)
      this.#ready.set(key, answer)
      this.#latest.set(imageId, key)
      this.#bytesEach = Math.max(this.#bytesEach, bytesOf(answer))
      this.#bytes += bytesOf(answer)
      this.#makeRoom()
    } else if (answer === LATE) {
      reportError(new Error('Image load timed out with no response'), { picture: key })
      this.#retryLater()
    } else if (answer === 204 || (answer >= 400 && answer < 500)) {
      this.#failed.add(key)
      if (styleOfKey(key)) this.prepare(this.#prepared, this.#preparing)
    } else this.#retryLater()
    for (const listener of [...this.#listeners]) listener(imageId)
  }

  /** The engine is away or too busy. */
  #retryLater(): void {
    this.#retrying ??= setTimeout(() => {
      this.#retrying = undefined
      this.prepare(this.#prepared, this.#preparing)
    }, RETRY_MS)
  }

  /** How many of the wanted ones fit: the one on the screen does, whatever it takes. */
  #affordable(): number {
    return Math.max(1, Math.min(this.#most, Math.floor(this.#budget / (this.#bytesEach || 1))))
  }

  /** What the photographer may come back to is the last to go. */
  #makeRoom(): void {
    for (const isKept of [false, true])
      for (const key of this.#ready.keys()) {
        if (this.#bytes <= this.#budget && this.#ready.size <= this.#most) return
        if (this.#kept.has(imageOfKey(key)) === isKept && !this.#isNeeded(key)) this.#drop(key)
      }
  }

  #isNeeded(key: string): boolean {
    const count = this.#affordable()
    if (this.#needed?.count !== count) {
      this.#needed = { count, images: new Map() }
      for (const image of this.#wanted.slice(0, count)) this.#needed.images.set(image.id, image)
    }
    const image = this.#needed.images.get(imageOfKey(key))
    if (!image) return false
    const wanted = this.#key(image)
    return key === wanted || (key === this.#latest.get(image.id) && !this.#ready.has(wanted))
  }

  #drop(key: string): void {
    const picture = this.#ready.get(key)
    if (!picture) return
    this.#bytes -= bytesOf(picture)
    picture.bitmap.close()
    this.#ready.delete(key)
    const imageId = imageOfKey(key)
    if (this.#latest.get(imageId) === key) this.#latest.delete(imageId)
  }
}

const plain = (image: PictureOf): PictureOf => ({ ...image, styleId: undefined, modelId: undefined })

/** Faces that are found a little later, or a hand that moves a little, need no new picture. */
function withMargin({ x, y, width, height }: Rect): Rect {
  const [left, top] = [Math.max(0, x - width / 8), Math.max(0, y - height / 8)]
  const [right, bottom] = [Math.min(1, x + width * 1.125), Math.min(1, y + height * 1.125)]
  return { x: left, y: top, width: right - left, height: bottom - top }
}

const bytesOf = ({ bitmap }: Picture) => bitmap.width * bitmap.height * BYTES_PER_PIXEL
