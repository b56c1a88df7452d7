import { setTimeout as sleep } from 'node:timers/promises'
import { toNoPicture } from '../pictures/read/problem.ts'
import type { NoPicture, QuickPicture } from '../pictures/types.ts'
import type { Workshop } from './workshop.ts'

const MOST_KEPT = 6
const KEPT_MS = 60_000
/** A page asks for the photograph on the screen and for the next one together, and either may arrive first. */
const TOGETHER_MS = 50
/** Nothing is begun while the photographer steps on sooner: the photograph at the end would have to wait for it. */
const STAY_MS = 300

type Developed = QuickPicture | NoPicture
interface Request {
  image: string
  wanted: () => boolean
  answer: () => void
}

/**
 * Has RAW files that hold only a small picture developed in full size, while the photographer looks closely: one at a
 * time, first the photograph on the screen, then the others as the page asks for them.
 */
export class CloseLook {
  readonly #workshop: Pick<Workshop, 'onScreen'>
  readonly #develop: (image: string) => Promise<Developed>
  #waiting: Request[] = []
  #isWorking = false
  /** The last pictures, with the one in the making. Pages ask for a part of a photograph first, then for all of it. */
  #made = new Map<string, Promise<Developed>>()

  constructor(workshop: Pick<Workshop, 'onScreen'>, develop: (image: string) => Promise<Developed>) {
    this.#workshop = workshop
    this.#develop = develop
  }

  /** Returns undefined if the picture is no longer wanted. */
  async pictureOf(image: string, wanted: () => boolean): Promise<Developed | undefined> {
    if (!this.#made.has(image))
      await new Promise<void>(answer => {
        this.#waiting.push({ image, wanted, answer })
        void this.#work()
      })
    return await this.#made.get(image)
  }

  async #work(): Promise<void> {
    if (this.#isWorking) return
    this.#isWorking = true
    while (this.#waiting.length) {
      await sleep(TOGETHER_MS)
      this.#answer(({ wanted }) => !wanted())
      const { image: onScreen, since } = this.#workshop.onScreen
      if (!this.#waiting.length || performance.now() - since < STAY_MS) continue
      const next = (this.#waiting.find(({ image }) => image === onScreen) ?? this.#waiting[0]!).image
      const made = this.#develop(next).catch(toNoPicture)
      this.#keep(next, made)
      this.#answer(({ image }) => image === next)
      if ((await made).problem) this.#made.delete(next) // it may pass
    }
    this.#isWorking = false
  }

  #answer(isDone: (request: Request) => boolean): void {
    const done = this.#waiting.filter(isDone)
    this.#waiting = this.#waiting.filter(request => !done.includes(request))
    for (const { answer } of done) answer()
  }

  #keep(image: string, made: Promise<Developed>): void {
    this.#made.set(image, made)
    if (this.#made.size > MOST_KEPT) this.#made.delete(this.#made.keys().next().value!)
    setTimeout(() => this.#made.get(image) === made && this.#made.delete(image), KEPT_MS).unref()
  }
}
