import type { DecodeAnswer, DecodeJob } from './decode.worker.ts'

/** Decodes pictures on other threads, the most wanted first; what is no longer wanted is given up. */
export class Decoder<Key> {
  readonly #workers: { worker: Worker; busy: number }[]
  readonly #running = new Map<Key, { id: number; worker: { worker: Worker; busy: number } }>()
  readonly #keys = new Map<number, Key>()
  readonly #done: (key: Key, bitmap: ImageBitmap | null, status: number) => void
  #wanted: { key: Key; job: Omit<DecodeJob, 'id'> }[] = []
  #lastId = 0

  constructor(threads: number, done: (key: Key, bitmap: ImageBitmap | null, status: number) => void) {
    this.#done = done
    this.#workers = Array.from({ length: threads }, () => {
      const worker = new Worker(new URL('./decode.worker.ts', import.meta.url), { type: 'module' })
      const entry = { worker, busy: 0 }
      worker.addEventListener('message', ({ data }: MessageEvent<DecodeAnswer>) => this.#take(entry, data))
      return entry
    })
  }

  /** Replaces the list of wanted pictures, most wanted first. Running ones that are still wanted go on. */
  want(wanted: { key: Key; job: Omit<DecodeJob, 'id'> }[]): void {
    const keys = new Set(wanted.map(({ key }) => key))
    for (const [key, { id, worker }] of this.#running) if (!keys.has(key)) worker.worker.postMessage({ cancel: id })
    this.#wanted = wanted.filter(({ key }) => !this.#running.has(key))
    this.#start()
  }

  #start(): void {
    // Two jobs a worker: one loads while the other one decodes.
    for (const entry of this.#workers) {
      while (entry.busy < 2 && this.#wanted.length) {
        const { key, job } = this.#wanted.shift()!
        const id = ++this.#lastId
        entry.busy++
        this.#running.set(key, { id, worker: entry })
        this.#keys.set(id, key)
        entry.worker.postMessage({ id, ...job } satisfies DecodeJob)
      }
    }
  }

  #take(entry: { busy: number }, answer: DecodeAnswer): void {
    const key = this.#keys.get(answer.id)!
    entry.busy--
    this.#keys.delete(answer.id)
    this.#running.delete(key)
    this.#done(key, 'bitmap' in answer ? answer.bitmap : null, 'bitmap' in answer ? 200 : answer.status)
    this.#start()
  }
}
