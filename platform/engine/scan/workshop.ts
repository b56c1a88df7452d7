import { availableParallelism } from 'node:os'
import { setTimeout as sleep } from 'node:timers/promises'
import { Piscina } from 'piscina'
import { quickPicture } from '../pictures/pictures.ts'
import type { NoPicture, PictureSource, QuickPicture } from '../pictures/types.ts'
import type * as thread from './thread.ts'

/** Images that wait for the same kind of work. */
interface Batch {
  /** Returns false if the other images are no longer to be worked on. */
  work: (image: string) => Promise<unknown>
  /** Returns the other images of the same scene that are still waiting, the most wanted first. */
  unseenBeside?: (image: string) => Iterable<string>
  left: number
  failure?: unknown
  end: () => void
}
interface Request {
  source: PictureSource
  size: number
  /** Whether it is the photograph on the screen. */
  isActive: boolean
  wanted: () => boolean
  done: (picture?: QuickPicture | NoPicture) => void
}
interface Queue {
  requests: Request[]
  making: number
}

const CORES = Number(process.env.QUORRIN_THREADS) || availableParallelism()

const LARGEST_THUMB = 320

/** Requests within this time belong to the same view. Later ones mean that the photographer has scrolled on. */
const SAME_LOOK_MS = 500

/**
 * If the photograph on the screen changes again within this time, an arrow key is held down. No further photographs are
 * begun then, because each picture takes the window three times as long while eight others are being read.
 */
const HURRY_MS = 300

/**
 * Decides which photograph is analysed next: the one on the screen, then what was viewed last, each with the rest of
 * its scene, then the others of the open project in the order in which they are shown, then those of other projects.
 * Quick pictures for which a page is waiting come before all of these.
 */
export class Workshop {
  /** Tests use this to make the work on each image longer, in milliseconds. With 0, running waits end, too. */
  slowness = 0

  /** The photographs that were last on the screen and around it. */
  looksAt: string[] = []

  /** The photograph on the screen, and when it came there. */
  onScreen = { image: '', since: 0 }

  #waiting = new Map<string, Batch>()
  /** The batches that know which images belong to one scene. */
  #batches = new Set<Batch>()
  #inHand = new Set<string>()
  /** The photograph on the screen, and those that the photographer reaches next. */
  #around: string[] = []
  /** The project that was opened last. */
  #open = ''
  /** Its images, the next one at the end. */
  #shown: string[] = []
  /** The photographs that were viewed together, keyed by project. */
  #looksIn: Record<string, string[][]> = {}
  #lookedAt = 0
  #hurriesUntil = 0
  #resting: NodeJS.Timeout | undefined
  /** Thumbnails have a queue of their own: they take only 10 ms, and should not wait for large pictures. */
  #thumbs: Queue = { requests: [], making: 0 }
  #previews: Queue = { requests: [], making: 0 }
  /**
   * Quick pictures that are being made. Pages may cancel a request and repeat it, for example when their window
   * changes.
   */
  #making = new Map<string, ReturnType<typeof quickPicture>>()
  #lastAsked = 0
  #thread = new Piscina({
    filename: new URL('./thread.ts', import.meta.url).href,
    minThreads: 0,
    maxThreads: 2,
    concurrentTasksPerWorker: 8,
    idleTimeout: 10_000,
  })

  /** Does the work on all images, in the order that `Workshop` decides. The first failure ends it. */
  async forEach(
    images: string[],
    work: Batch['work'],
    { project, signal, unseenBeside }: { project?: string; signal?: AbortSignal } & Pick<Batch, 'unseenBeside'> = {},
  ): Promise<void> {
    signal?.throwIfAborted()
    if (!images.length) return
    const { promise: ended, resolve: end } = Promise.withResolvers<void>()
    const batch: Batch = { work, unseenBeside, left: images.length, end }
    for (const image of images) {
      this.#drop(image)
      this.#waiting.set(image, batch)
    }
    if (project === this.#open) this.arrange(project, images)
    const callOff = () => this.#callOff(batch)
    signal?.addEventListener('abort', callOff)
    if (unseenBeside) this.#batches.add(batch)
    this.#workOnNext()
    await ended
    this.#batches.delete(batch)
    signal?.removeEventListener('abort', callOff)
    signal?.throwIfAborted()
    if (batch.failure) throw batch.failure
  }
  has(image: string): boolean {
    return this.#waiting.has(image) || this.#inHand.has(image)
  }

  /** Puts the images of the open project before all others, in the order in which they are shown. */
  arrange(project: string, images: string[]): void {
    this.#open = project
    this.#shown = images.toReversed()
  }
  /**
   * Puts these images first, each with its scene: the photograph on the screen, then those that the photographer
   * reaches next.
   */
  prefer(images: string[]): void {
    const now = performance.now()
    if (now - this.#lookedAt < HURRY_MS) this.#hurriesUntil = now + HURRY_MS
    this.onScreen = { image: images[0] ?? '', since: now }
    this.#around = images
    this.#look(images)
  }
  /** What was viewed in the open project, the latest at the end. Each list has the most wanted first. */
  get #looks(): string[][] {
    return (this.#looksIn[this.#open] ??= [])
  }
  #look(images: string[]): void {
    this.looksAt = images
    this.#looks.push([...images])
    this.#lookedAt = performance.now()
    if (this.#looks.length > 200) this.#looks.splice(0, 100)
  }
  /** Puts an image first that a page has asked for. Pages ask for one after the other, the most wanted first. */
  alsoPrefer(image: string): void {
    const look = this.#looks.at(-1)
    if (look && performance.now() - this.#lookedAt < SAME_LOOK_MS) look.push(image)
    else this.#look([image])
  }

  /**
   * Makes a quick picture for a page that is waiting. The latest requests come first: they are what the photographer
   * sees now.
   */
  quick(request: Omit<Request, 'done'>): Promise<QuickPicture | NoPicture | undefined> {
    const inTheMaking = this.#making.get(nameOf(request))
    if (inTheMaking) return inTheMaking
    return new Promise(done => {
      const queue = request.size > LARGEST_THUMB ? this.#previews : this.#thumbs
      queue.requests.push({ ...request, done })
      this.#lastAsked = performance.now()
      void this.#answerNext(queue)
    })
  }
  get #answered(): number {
    return this.#thumbs.making + this.#previews.making
  }

  /** Waits until the page has its first pictures of a folder, which need all cores. */
  async firstScreen(): Promise<void> {
    const start = performance.now()
    const isAwaited = (now: number) => this.#answered || now < Math.max(start + 400, this.#lastAsked + 150)
    for (let now = start; isAwaited(now) && now < start + 1500; now = performance.now()) await sleep(25)
  }

  /** Runs a long task in another thread. */
  beside<Name extends keyof typeof thread>(
    name: Name,
    input: Parameters<(typeof thread)[Name]>[0],
  ): Promise<Awaited<ReturnType<(typeof thread)[Name]>>> {
    return this.#thread.run(input, { name })
  }

  #workOnNext(): void {
    const rest = this.#hurriesUntil - performance.now()
    if (rest > 0) {
      this.#resting ??= setTimeout(() => {
        this.#resting = undefined
        this.#workOnNext()
      }, rest)
      return
    }
    // One image more than there are cores is begun, so that the next is ready when one is done. Each request for a
    // quick picture takes the place of three images, so that somebody who browses quickly gets all cores.
    while (this.#inHand.size + 3 * this.#answered <= CORES && this.#waiting.size) {
      const image = this.#next()
      const batch = this.#waiting.get(image)!
      this.#waiting.delete(image)
      void this.#workOn(image, batch)
    }
  }
  async #workOn(image: string, batch: Batch): Promise<void> {
    this.#inHand.add(image)
    try {
      if ((await batch.work(image)) === false) this.#callOff(batch)
      for (let waited = 0; waited < this.slowness; waited += 50) await sleep(50)
    } catch (error) {
      batch.failure ??= error
      this.#callOff(batch)
    }
    this.#inHand.delete(image)
    this.#finish(batch)
    this.#workOnNext()
  }
  #next(): string {
    for (const image of this.#around) {
      const next = this.#ofScene(image)
      if (next) return next
    }
    for (let look = this.#looks.at(-1); look; look = this.#looks.at(-1)) {
      const next = this.#ofScene(look[0])
      if (next) return next
      if (look.length) look.shift()
      else this.#looks.pop()
    }
    for (let image = this.#shown.pop(); image; image = this.#shown.pop()) if (this.#waiting.has(image)) return image
    return this.#waiting.keys().next().value!
  }
  /**
   * Returns the image itself or another one of its scene. A scene is finished before others are begun, so that it can
   * be ranked.
   */
  #ofScene(image: string | undefined): string | undefined {
    if (image === undefined || this.#waiting.has(image)) return image
    for (const { unseenBeside } of this.#batches)
      for (const other of unseenBeside!(image)) if (this.#waiting.has(other)) return other
    return undefined
  }
  #callOff(batch: Batch): void {
    for (const [image, its] of this.#waiting) if (its === batch) this.#drop(image)
  }
  #drop(image: string): void {
    const batch = this.#waiting.get(image)
    if (!batch) return
    this.#waiting.delete(image)
    this.#finish(batch)
  }
  #finish(batch: Batch): void {
    if (!--batch.left) batch.end()
  }

  async #answerNext(queue: Queue): Promise<void> {
    if (queue.making === CORES) return
    const active = queue.requests.findLastIndex(({ isActive }) => isActive)
    const [request] = queue.requests.splice(active, 1) // -1 takes the last one
    if (!request) return
    queue.making++
    request.done(request.wanted() ? await this.#make(request) : undefined)
    queue.making--
    void this.#answerNext(queue)
    this.#workOnNext()
  }
  #make(request: Request): ReturnType<typeof quickPicture> {
    const name = nameOf(request)
    const { source, size } = request
    const picture = this.#making.get(name) ?? quickPicture(source, size).finally(() => this.#making.delete(name))
    this.#making.set(name, picture)
    return picture
  }
}

const nameOf = ({ source, size }: Pick<Request, 'source' | 'size'>) => `${size} ${source.file}`
