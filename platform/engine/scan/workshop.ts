import { availableParallelism } from 'node:os'
import { Piscina } from 'piscina'
import type { NoPicture, PictureFindings, PictureJob, PictureSource, QuickPicture } from '../pictures/types.ts'
import type { Task } from './worker.ts'

interface Order {
  job: () => PictureJob | undefined
  done: (findings: PictureFindings | NoPicture | undefined) => void
}
interface Request {
  task: Task
  wanted: () => boolean
  done: (picture: QuickPicture | NoPicture | undefined) => void
}

/** Makes pictures: at once those that somebody waits for, and all others in the order in which they will be looked at. */
export class Workshop {
  #threads = Math.max(2, availableParallelism())
  #filename = new URL('./worker.ts', import.meta.url).href
  // Requests have threads of their own: they never wait for a whole analysis to end.
  #analysing = new Piscina({ filename: this.#filename, minThreads: 0, maxThreads: this.#threads, idleTimeout: 30_000 })
  #answering = new Piscina({ filename: this.#filename, minThreads: 1, maxThreads: 3, idleTimeout: 30_000 })

  #orders = new Map<string, Order>()
  #first: string[] = []
  #running = 0
  #requests: Request[] = []
  #answered = 0

  /** The whole analysis of a photograph, when its turn comes. Without an answer it was called off. */
  analyse(image: string, job: Order['job']): Promise<PictureFindings | NoPicture | undefined> {
    return new Promise(done => {
      this.#orders.get(image)?.done(undefined)
      this.#orders.set(image, { job, done })
      setImmediate(() => this.#analyseNext())
    })
  }
  has(image: string): boolean {
    return this.#orders.has(image)
  }
  /** These are looked at now, the first one first. */
  prefer(images: string[]): void {
    this.#first = images.filter(image => this.#orders.has(image))
  }
  callOff(images: Iterable<string>): void {
    for (const image of images) {
      this.#orders.get(image)?.done(undefined)
      this.#orders.delete(image)
    }
  }

  /** A first picture for somebody who waits for it. What was asked last is what the user looks at: it comes first. */
  quick(source: PictureSource, size: number, wanted: () => boolean): Promise<QuickPicture | NoPicture | undefined> {
    return new Promise(done => {
      this.#requests.push({ task: { quick: source, size }, wanted, done })
      this.#answerNext()
    })
  }

  async close(): Promise<void> {
    this.callOff([...this.#orders.keys()])
    await Promise.all([this.#analysing.destroy(), this.#answering.destroy()])
  }

  #analyseNext(): void {
    while (this.#running <= this.#threads && this.#orders.size) {
      let image = this.#first.shift()
      while (image && !this.#orders.has(image)) image = this.#first.shift()
      const next = image ?? this.#orders.keys().next().value!
      const { job, done } = this.#orders.get(next)!
      this.#orders.delete(next)
      const given = job()
      if (!given) {
        done(undefined)
        continue
      }
      this.#running++
      void this.#run<PictureFindings>(this.#analysing, { analyse: given }).then(findings => {
        this.#running--
        done(findings)
        this.#analyseNext()
      })
    }
  }

  #answerNext(): void {
    while (this.#answered < 3 && this.#requests.length) {
      const { task, wanted, done } = this.#requests.pop()!
      if (!wanted()) {
        done(undefined)
        continue
      }
      this.#answered++
      void this.#run<QuickPicture>(this.#answering, task).then(picture => {
        this.#answered--
        done(picture)
        this.#answerNext()
      })
    }
  }

  async #run<Result>(pool: Piscina, task: Task): Promise<Result | NoPicture> {
    try {
      return await pool.run(task)
    } catch (error) {
      return { problem: 'failed', detail: String(error) } // the thread died with this picture; the others go on
    }
  }
}
