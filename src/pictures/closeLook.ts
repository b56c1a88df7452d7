import type { Rect } from '../core/geometry.ts'
import type { Asset } from '../images/model/image.ts'
import type { Picture } from './decode.worker.ts'
import { contains } from './geometry.ts'
import type { PictureOf } from './imageCacheKey.ts'
import { type AddressOf, Pictures } from './pictures.ts'

/** The part of a photograph that will be seen of it; null while too little is known. */
export type PartOf = (image: PictureOf) => Rect | null

/** Who stays that long with a photograph may want to look about in it. */
const REST_MS = 700
const PARTS = 5

/**
 * Photographs in their own pixels, for whoever looks closely. Whole ones are too large to hold many and take long to
 * decode: of those that come next, only the part that will be seen lies ready. The one that is looked at follows whole.
 */
export class CloseLook {
  readonly #parts: Pictures
  readonly #wholes: Pictures
  #images: readonly Asset[] = []
  #resting: ReturnType<typeof setTimeout> | undefined

  constructor(addressOf: AddressOf) {
    this.#parts = new Pictures(addressOf, { threads: 2, jobsEach: 1, most: PARTS })
    this.#wholes = new Pictures(addressOf, { threads: 1, jobsEach: 1, most: 1 })
    for (const pictures of this.all) pictures.resize('own')
  }

  get all(): readonly Pictures[] {
    return [this.#parts, this.#wholes]
  }

  /** The photograph that is looked at, then those that come next; none when nobody looks closely. */
  look(images: readonly Asset[], partOf: PartOf): void {
    clearTimeout(this.#resting)
    const [active] = images
    const isOther = active?.id !== this.#images[0]?.id || images.length !== this.#images.length
    this.#images = images
    if (!active) {
      for (const pictures of this.all) pictures.prepare([])
      return
    }
    const part = this.#parts.get(active)
    const hasLeftPart = !!part && !isSeen(part, partOf(active))
    // without a part they would come whole, and take the room of the others
    const known = images.slice(0, PARTS).filter(image => partOf(image))
    if (isOther || !part) this.#parts.prepare(known, { partOf })
    if (isOther || hasLeftPart) this.#wholes.prepare(hasLeftPart ? [active] : [])
    this.#resting = setTimeout(() => {
      // its part is there, or on its way and comes before the whole
      this.#parts.prepare(part ? known.slice(1) : known, { partOf })
      if (part) this.#wholes.prepare([active])
    }, REST_MS)
  }

  /** The best that is there, perhaps only a part: see `isSeen`. */
  get(image: PictureOf): Picture | null {
    return this.#wholes.get(image) ?? this.#parts.get(image)
  }

  /** There is nothing sharper than the preview. */
  hasFailed(image: PictureOf): boolean {
    return this.#parts.hasFailed(image)
  }
}

/** Whether the picture has all of that part. */
export const isSeen = ({ part }: Picture, seen: Rect | null): boolean => !part || (!!seen && contains(part, seen))
