import { availableParallelism } from 'node:os'
import { setTimeout } from 'node:timers/promises'
import { Piscina } from 'piscina'
import type { NoPicture, PictureFindings, PictureJob, PictureSource, QuickPicture } from '../pictures/types.ts'
import type { Grouping } from './grouping.ts'
import type { Task } from './worker.ts'

interface Order {
  job: () => PictureJob | undefined
  done: (findings?: PictureFindings | NoPicture) => void
}
interface Request {
  source: PictureSource
  size: number
  wanted: () => boolean
  done: (picture?: QuickPicture | NoPicture) => void
}

const THREADS = Number(process.env.QUORRIN_THREADS) || Math.max(2, availableParallelism())
/** Requests have threads of their own, so that they never wait for a whole analysis to end. */
const ANSWERING_THREADS = 3
const filename = new URL('./worker.ts', import.meta.url).href

/** The threads that make pictures: first those that somebody waits for, then what is looked at, then all others. */
export class Workshop {
  #analysing = new Piscina({ filename, minThreads: 0, maxThreads: THREADS, idleTimeout: 30_000 })
  #answering = new Piscina({ filename, minThreads: 1, maxThreads: ANSWERING_THREADS, idleTimeout: 30_000 })

  /** Milliseconds that tests make each analysis longer. */
  slowness = 0

  #orders = new Map<string, Order>()
  /** Images looked at, the latest at the end. */
  #looked: string[] = []
  #analysed = new Set<string>()
  #requests: Request[] = []
  #answered = 0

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
  quick(source: PictureSource, size: number, wanted: () => boolean): Promise<QuickPicture | NoPicture | undefined> {
    return new Promise(done => {
      this.#requests.push({ source, size, wanted, done })
      this.#answerNext()
    })
  }

  group(database: string, project: string): Promise<Grouping> {
    return this.#analysing.run({ group: { database, project } } satisfies Task)
  }

  async close(): Promise<void> {
    this.callOff([...this.#orders.keys()])
    await Promise.all([this.#analysing.destroy(), this.#answering.destroy()])
  }

  #analyseNext(): void {
    // One more than there are threads: the next job lies ready when a thread ends its own.
    while (this.#analysed.size <= THREADS && this.#orders.size) {
      const image = this.#nextImage()
      const { job, done } = this.#orders.get(image)!
      this.#orders.delete(image)
      const given = job()
      if (!given) {
        done()
        continue
      }
      this.#analysed.add(image)
      void attempt<PictureFindings>(this.#analysing, { analyse: given }).then(async findings => {
        if (this.slowness) await setTimeout(this.slowness)
        this.#analysed.delete(image)
        done(findings)
        this.#analyseNext()
      })
    }
  }
  #nextImage(): string {
    while (this.#looked.length) {
      const image = this.#looked.pop()!
      if (this.#orders.has(image)) return image
    }
    return this.#orders.keys().next().value!
  }

  #answerNext(): void {
    while (this.#answered < ANSWERING_THREADS && this.#requests.length) {
      const { source, size, wanted, done } = this.#requests.pop()!
      if (!wanted()) {
        done()
        continue
      }
      this.#answered++
      void attempt<QuickPicture>(this.#answering, { quick: source, size }).then(picture => {
        this.#answered--
        done(picture)
        this.#answerNext()
      })
    }
  }
}

async function attempt<Result>(threads: Piscina, task: Task): Promise<Result | NoPicture> {
  try {
    return await threads.run(task)
  } catch (error) {
    return { problem: 'failed', detail: String(error) } // the thread died of this picture; the others go on
  }
}
