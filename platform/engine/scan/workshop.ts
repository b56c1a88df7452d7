import { availableParallelism } from 'node:os'
import { setTimeout } from 'node:timers/promises'
import { Piscina } from 'piscina'
import { analysePicture, quickPicture } from '../pictures/pictures.ts'
import type { NoPicture, PictureFindings, PictureJob, PictureSource, QuickPicture } from '../pictures/types.ts'
import type * as thread from './thread.ts'

interface Order {
  job: () => PictureJob | undefined
  done: (findings?: PictureFindings | NoPicture) => void
}
interface Request {
  source: PictureSource
  size: number
  /** It is the picture on the screen. */
  isActive: boolean
  wanted: () => boolean
  done: (picture?: QuickPicture | NoPicture) => void
}

const CORES = Number(process.env.QUORRIN_THREADS) || availableParallelism()

/** Decides which picture is made next: first those that somebody waits for, then what is looked at, then all others. */
export class Workshop {
  /** Milliseconds that tests make each analysis longer. */
  slowness = 0

  #orders = new Map<string, Order>()
  #analysed = new Set<string>()
  /** Images looked at, the latest at the end. */
  #looked: string[] = []
  #requests: Request[] = []
  #answered = 0
  #thread = new Piscina({
    filename: new URL('./thread.ts', import.meta.url).href,
    minThreads: 0,
    maxThreads: 2,
    concurrentTasksPerWorker: 8,
    idleTimeout: 10_000,
  })

  /** The whole analysis of an image, when its turn comes. Without an answer it was called off. */
  analyse(image: string, job: Order['job']): Promise<PictureFindings | NoPicture | undefined> {
    return new Promise(done => {
      this.#orders.get(image)?.done()
      this.#orders.set(image, { job, done })
      if (this.#orders.size === 1) setImmediate(() => this.#analyseNext())
    })
  }
  has(image: string): boolean {
    return this.#orders.has(image) || this.#analysed.has(image)
  }
  callOff(images: Iterable<string>): void {
    for (const image of images) {
      this.#orders.get(image)?.done()
      this.#orders.delete(image)
    }
  }

  /** The user looks at the images in this order. */
  arrange(images: string[]): void {
    for (const image of images) {
      const order = this.#orders.get(image)
      if (!order) continue
      this.#orders.delete(image)
      this.#orders.set(image, order)
    }
  }
  /** These come next, the first one first. */
  prefer(images: string[]): void {
    this.#looked.push(...images.filter(image => this.#orders.has(image)).reverse())
    if (this.#looked.length > 2000) this.#looked.splice(0, 1000)
  }

  /** A first picture for somebody who waits. What was asked last is what the user looks at now. */
  quick(request: Omit<Request, 'done'>): Promise<QuickPicture | NoPicture | undefined> {
    return new Promise(done => {
      this.#requests.push({ ...request, done })
      void this.#answerNext()
    })
  }

  /** Long work that is no picture, in a thread beside this one. */
  beside<Name extends keyof typeof thread>(
    name: Name,
    input: Parameters<(typeof thread)[Name]>[0],
  ): Promise<Awaited<ReturnType<(typeof thread)[Name]>>> {
    return this.#thread.run(input, { name })
  }

  #analyseNext(): void {
    // One more than there are cores: the next job lies ready when one ends. Each request takes the place of one.
    while (this.#analysed.size + this.#answered <= CORES && this.#orders.size) {
      const image = this.#nextImage()
      const order = this.#orders.get(image)!
      this.#orders.delete(image)
      void this.#analyse(image, order)
    }
  }
  async #analyse(image: string, { job, done }: Order): Promise<void> {
    const given = job()
    if (!given) {
      done()
      return
    }
    this.#analysed.add(image)
    const findings = await analysePicture(given)
    if (this.slowness) await setTimeout(this.slowness)
    this.#analysed.delete(image)
    done(findings)
    this.#analyseNext()
  }
  #nextImage(): string {
    while (this.#looked.length) {
      const image = this.#looked.pop()!
      if (this.#orders.has(image)) return image
    }
    return this.#orders.keys().next().value!
  }

  async #answerNext(): Promise<void> {
    if (this.#answered === CORES) return
    const active = this.#requests.findLastIndex(({ isActive }) => isActive)
    const [request] = this.#requests.splice(active, 1) // -1: the last one
    if (!request) return
    this.#answered++
    request.done(request.wanted() ? await quickPicture(request.source, request.size) : undefined)
    this.#answered--
    void this.#answerNext()
    this.#analyseNext()
  }
}
