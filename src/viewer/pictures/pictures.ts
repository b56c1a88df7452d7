import type { Asset } from '../../images/model/image.ts'
import { Decoder } from './decoder.ts'
import type { Size } from './geometry.ts'

/** What decides how a picture looks. */
export type PictureOf = Pick<Asset, 'id' | 'resolutionKey' | 'rotation'>
/** Where a picture comes from; `active` is the one on the screen. */
type AddressOf = (image: PictureOf, active: boolean) => string

const RETRY_MS = 1000

/**
 * Decoded pictures at the size at which they are shown. `prepare` names those that must lie ready, most wanted first;
 * the rest stay while there is room, the longest unused go first.
 */
export class Pictures {
  readonly #addressOf: AddressOf
  readonly #room: number
  readonly #decoder: Decoder<string>
  readonly #ready = new Map<string, ImageBitmap>()
  readonly #failed = new Set<string>()
  readonly #latest = new Map<string, string>()
  readonly #listeners = new Set<(imageId: string) => void>()
  #size: Size = { width: 0, height: 0 }
  #wanted: PictureOf[] = []
  #retrying: ReturnType<typeof setTimeout> | undefined

  /** `jobsEach`: how many a thread has in hand; `room`: how many pictures stay in memory. */
  constructor(addressOf: AddressOf, { threads, jobsEach, room }: { threads: number; jobsEach: number; room: number }) {
    this.#addressOf = addressOf
    this.#room = room
    this.#decoder = new Decoder(threads, jobsEach, (key, answer) => this.#take(key, answer))
  }

  /** A new size makes all anew; the old ones stand in until then. */
  resize(size: Size): void {
    if (size.width === this.#size.width && size.height === this.#size.height) return
    this.#size = size
    this.#failed.clear()
    this.prepare(this.#wanted)
  }

  /** The picture as asked for, or null: it is not ready yet. */
  get(image: PictureOf): ImageBitmap | null {
    const key = this.#key(image)
    const bitmap = this.#ready.get(key)
    if (!bitmap) return null
    this.#ready.delete(key) // the last used stands last
    this.#ready.set(key, bitmap)
    return bitmap
  }

  /** Any picture of this image, of another size or an older one: better than none. */
  standIn(imageId: string): ImageBitmap | null {
    return this.#ready.get(this.#latest.get(imageId) ?? '') ?? null
  }

  /** Whether the engine said that there is no such picture. */
  hasFailed(image: PictureOf): boolean {
    return this.#failed.has(this.#key(image))
  }

  prepare(images: PictureOf[]): void {
    this.#wanted = images
    if (!this.#size.width) return
    const missing = images.filter(image => !this.#ready.has(this.#key(image)) && !this.#failed.has(this.#key(image)))
    this.#decoder.want(
      missing.map(image => ({
        key: this.#key(image),
        job: {
          url: this.#addressOf(image, image === images[0]),
          ...this.#size,
          rotation: image.rotation,
          urgent: image === images[0],
        },
      })),
    )
  }

  /** Asks again for what failed, after the engine came back. */
  retry(): void {
    this.#failed.clear()
    this.prepare(this.#wanted)
  }

  /** Calls back with the id of each image whose picture became ready or turned out not to exist. */
  onChange = (listener: (imageId: string) => void): (() => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  #key(image: PictureOf): string {
    return `${image.id} ${image.resolutionKey} ${image.rotation} ${this.#size.width}x${this.#size.height}`
  }

  #take(key: string, answer: ImageBitmap | number): void {
    const imageId = key.slice(0, key.indexOf(' '))
    if (typeof answer !== 'number') {
      this.#ready.get(key)?.close()
      this.#ready.set(key, answer)
      this.#latest.set(imageId, key)
      this.#makeRoom()
    } else if (answer >= 400 && answer < 500) this.#failed.add(key)
    else this.#retryLater()
    for (const listener of [...this.#listeners]) listener(imageId)
  }

  /** The engine is away or too busy. */
  #retryLater(): void {
    this.#retrying ??= setTimeout(() => {
      this.#retrying = undefined
      this.prepare(this.#wanted)
    }, RETRY_MS)
  }

  #makeRoom(): void {
    const wanted = new Set(this.#wanted.map(image => this.#key(image)))
    for (const [key, bitmap] of this.#ready) {
      if (this.#ready.size <= this.#room) return
      if (wanted.has(key)) continue
      bitmap.close()
      this.#ready.delete(key)
      const imageId = key.slice(0, key.indexOf(' '))
      if (this.#latest.get(imageId) === key) this.#latest.delete(imageId)
    }
  }
}
