import { availableParallelism } from 'node:os'
import { setTimeout as sleep } from 'node:timers/promises'
import { Piscina } from 'piscina'
import { quickPicture } from '../pictures/pictures.ts'
import type { NoPicture, PictureSource, QuickPicture } from '../pictures/types.ts'
import type * as thread from './thread.ts'

/** Images with the same work to be done on each. */
interface Batch {
  work: (image: string) => Promise<void>
  /** What else belongs to the scene of an image, the most wanted first. */
  unseenBeside?: (image: string) => Iterable<string>
  left: number
  failure?: unknown
  end: () => void
}
interface Request {
  source: PictureSource
  size: number
  /** It is the picture on the screen. */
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

/** Whoever scrolls on looks at something else. */
const SAME_LOOK_MS = 500

/**
 * Looks that follow each other as quickly mean that an arrow is held. The window then needs the memory to itself: beside
 * eight photographs that are being read, each picture takes it three times as long.
 */
const HURRY_MS = 300

/** Decides which picture is made next: first those that somebody waits for, then what is looked at, then all others. */
export class Workshop {
  /** Milliseconds that tests make the work on each image longer. */
  slowness = 0

  /** What was on the screen last, and around it. */
  looksAt: string[] = []

  #waiting = new Map<string, Batch>()
  /** Those that know scenes. */
  #batches = new Set<Batch>()
  #inHand = new Set<string>()
  /** The photograph on the screen, and what the photographer reaches next. */
  #around: string[] = []
  /** What was shown at a time, the latest at the end; of each the most wanted first. */
  #looks: string[][] = []
  #lookedAt = 0
  #hurriesUntil = 0
  #resting: NodeJS.Timeout | undefined
  /** Thumbnails take a hundredth of a second: they never wait for large pictures. */
  #thumbs: Queue = { requests: [], making: 0 }
  #previews: Queue = { requests: [], making: 0 }
  /** First pictures in the making: pages give up requests and ask again, when their window changes for instance. */
  #making = new Map<string, ReturnType<typeof quickPicture>>()
  #lastAsked = 0
  #thread = new Piscina({
    filename: new URL('./thread.ts', import.meta.url).href,
    minThreads: 0,
    maxThreads: 2,
    concurrentTasksPerWorker: 8,
    idleTimeout: 10_000,
  })

  /** Does the work on all images, each in its turn; the first failure ends it. */
  async forEach(
    images: string[],
    work: Batch['work'],
    { signal, unseenBeside }: { signal?: AbortSignal } & Pick<Batch, 'unseenBeside'> = {},
  ): Promise<void> {
    signal?.throwIfAborted()
    if (!images.length) return
    const { promise: ended, resolve: end } = Promise.withResolvers<void>()
    const batch: Batch = { work, unseenBeside, left: images.length, end }
    for (const image of images) {
      this.#drop(image)
      this.#waiting.set(image, batch)
    }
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

  /** The user looks at the images in this order. */
  arrange(images: string[]): void {
    for (const image of images) {
      const batch = this.#waiting.get(image)
      if (!batch) continue
      this.#waiting.delete(image)
      this.#waiting.set(image, batch)
    }
  }
  /** These come next, each with its scene: the photograph on the screen, then what the photographer reaches next. */
  prefer(images: string[]): void {
    const now = performance.now()
    if (now - this.#lookedAt < HURRY_MS) this.#hurriesUntil = now + HURRY_MS
    this.#around = images
    this.#look(images)
  }
  #look(images: string[]): void {
    this.looksAt = images
    this.#looks.push([...images])
    this.#lookedAt = performance.now()
    if (this.#looks.length > 200) this.#looks.splice(0, 100)
  }
  /** A page asks for what it shows one by one, the most wanted first. */
  alsoPrefer(image: string): void {
    const look = this.#looks.at(-1)
    if (look && performance.now() - this.#lookedAt < SAME_LOOK_MS) look.push(image)
    else this.#look([image])
  }

  /** A first picture for somebody who waits. What was asked last is what the user looks at now. */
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

  /** Leaves all cores to the first pictures of a folder that the page is about to show. */
  async firstScreen(): Promise<void> {
    const start = performance.now()
    const isAwaited = (now: number) => this.#answered || now < Math.max(start + 400, this.#lastAsked + 150)
    for (let now = start; isAwaited(now) && now < start + 1500; now = performance.now()) await sleep(25)
  }

  /** Long work that is no picture, in a thread beside this one. */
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
    // One more than there are cores: the next image lies ready when one is done. Each request takes the place of three,
    // so that while somebody hurries through the images, the cores are theirs.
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
      await batch.work(image)
      if (this.slowness) await sleep(this.slowness)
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
    return this.#waiting.keys().next().value!
  }
  /** The image itself, then its scene: that is finished before others are begun, since only then it can be ranked. */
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
    const [request] = queue.requests.splice(active, 1) // -1: the last one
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
