// This process analyses photographs in threads. If they ran in the engine's own process, it would get little of their
// memory back.
import { availableParallelism } from 'node:os'
import { setFlagsFromString } from 'node:v8'
import { Piscina } from 'piscina'
import { answerTasks } from '../../taskProcess.ts'
import type * as worker from './worker.ts'

// The threads hold little but pixels. By default, two photographs' worth of them are enough to start a full garbage
// collection, which took a sixth of the time.
setFlagsFromString('--heap-growing-percent=300')

/** Developing takes so much memory that it has a thread of its own, which soon ends. */
const alone = { minThreads: 0, maxThreads: 1, idleTimeout: 5000 }
const kinds = {
  looking: { minThreads: 1, maxThreads: availableParallelism(), idleTimeout: 60_000 },
  developing: alone,
  /** Somebody waits for these, so they don't wait for the others. */
  developingInFull: alone,
}
type Kind = keyof typeof kinds

/** Files that cannot be developed leave some megabytes behind. So the thread ends after this many tasks. */
const MOST_DEVELOPED = 20

const pools = new Map<Kind, { pool: Piscina; tasks: number }>()

const pictureTasks = {
  async work(kind: Kind, name: keyof typeof worker, task: unknown): Promise<unknown> {
    const filename = new URL('./worker.ts', import.meta.url).href
    const kept = pools.get(kind) ?? { pool: new Piscina({ filename, ...kinds[kind] }), tasks: 0 }
    const isLast = kind !== 'looking' && ++kept.tasks === MOST_DEVELOPED
    if (isLast) pools.delete(kind)
    else pools.set(kind, kept)
    try {
      return await kept.pool.run(task, { name })
    } finally {
      if (isLast) void kept.pool.close()
    }
  },
}
export type PictureTasks = typeof pictureTasks

answerTasks(pictureTasks)
