import type { Asset } from '../images/model/image.ts'
import type { Picture } from './decode.worker.ts'
import type { PictureOf, Room } from './imageCacheKey.ts'
import { type AddressOf, Pictures } from './pictures.ts'

/** A photographer who moves on sooner does not miss the sharper picture. */
const REST_MS = 150
/** The photograph on the screen and the next two. */
const AT_ONCE = 3

/**
 * Makes sharper pictures for fine screens and small crops, which show more than a preview holds. They are made from the
 * whole file, and only while the photographer stays with a photograph, so that no step waits for them.
 */
export class Sharpener {
  readonly pictures: Pictures
  #near: readonly Asset[] = []
  #begun: ReadonlySet<string> = new Set()
  #resting: ReturnType<typeof setTimeout> | undefined

  constructor(addressOf: AddressOf) {
    this.pictures = new Pictures(addressOf, { threads: 1, jobsEach: 1, most: 2 * AT_ONCE, isWhole: true })
  }

  resize(room: Room): void {
    this.pictures.resize(room)
  }

  get(image: PictureOf): Picture | null {
    return this.pictures.get(image)
  }

  /** Pass the photograph on the screen, then the next ones; none when they are not shown as large as they fit. */
  look(images: readonly Asset[], isSoft: (image: Asset) => boolean): void {
    if (images[0]?.id !== this.#near[0]?.id) {
      clearTimeout(this.#resting)
      this.#resting = undefined
    }
    this.#near = images.slice(0, AT_ONCE)
    this.#prepare(this.#near.filter(({ id }) => this.#begun.has(id)))
    if (!images.length) return
    this.#resting ??= setTimeout(() => {
      this.#resting = undefined
      this.#prepare(this.#near.filter(isSoft))
    }, REST_MS)
  }

  #prepare(images: readonly Asset[]): void {
    if (!images.length && !this.#begun.size) return
    this.#begun = new Set(images.map(({ id }) => id))
    this.pictures.prepare(images)
  }
}
