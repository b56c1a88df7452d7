import { ExternalStore } from '../../core/externalStore.ts'
import { log } from '../../core/log.ts'
import type { DemoImage } from './photographs.ts'

/** The maximum height of a picture on the page. */
const HIGHEST = 530
const AT_ONCE = 4

/**
 * The photographs of the tutorial. They are decoded in advance, so that a key press shows the next one in the same
 * frame.
 */
class DemoPictures extends ExternalStore<number> {
  private readonly pictures = new Map<string, ImageBitmap | 'coming'>()
  private visit = 0
  private changes = 0

  getSnapshot = (): number => this.changes

  get({ id }: DemoImage): ImageBitmap | undefined {
    const picture = this.pictures.get(id)
    return picture === 'coming' ? undefined : picture
  }

  /** Loads photographs, starting with those closest to `first`. */
  load(images: readonly DemoImage[], first = images[0]!): void {
    const at = images.indexOf(first)
    const distance = (image: DemoImage) => Math.abs(images.indexOf(image) - at)
    const missing = images
      .filter(({ id }) => !this.pictures.has(id))
      .sort((one, other) => distance(one) - distance(other))
    for (const { id } of missing) this.pictures.set(id, 'coming')
    for (let worker = 0; worker < AT_ONCE; worker++) void this.decode(missing, this.visit)
  }

  /** Releases all photographs when the tutorial ends. */
  release(): void {
    this.visit++
    for (const picture of this.pictures.values()) if (picture !== 'coming') picture.close()
    this.pictures.clear()
  }

  private async decode(missing: DemoImage[], visit: number): Promise<void> {
    const next = missing.shift()
    if (!next || visit !== this.visit) return
    try {
      const file = await (await fetch(next.image)).blob()
      const picture = await createImageBitmap(file, { resizeHeight: Math.round(HIGHEST * devicePixelRatio) })
      if (visit !== this.visit) return picture.close()
      this.pictures.set(next.id, picture)
      this.changes++
      this.notifySubscribers()
    } catch (error) {
      log.error('A photograph of the tutorial cannot be read', String(error))
    }
    return this.decode(missing, visit)
  }
}
export const demoPictures = new DemoPictures()
