// The process that looks at photographs, in threads. Those alone would give back little of the memory that it takes.
import { availableParallelism } from 'node:os'
import { setFlagsFromString } from 'node:v8'
import { Piscina } from 'piscina'
import { answerTasks } from '../../taskProcess.ts'
import type * as worker from './worker.ts'

// Threads hold little but pixels. Two photographs' worth of these would be reason enough to go through all else that they
// hold, which took a sixth of their time.
setFlagsFromString('--heap-growing-percent=300')

/** Developing takes so much memory that it has a thread of its own, which ends soon. */
const kinds = {
  looking: { minThreads: 1, maxThreads: availableParallelism(), idleTimeout: 60_000 },
  developing: { minThreads: 0, maxThreads: 1, idleTimeout: 5000 },
}
type Kind = keyof typeof kinds

/** What cannot be developed leaves some megabytes behind, until the thread ends. */
const MOST_DEVELOPED = 20

const pools = new Map<Kind, { pool: Piscina; tasks: number }>()

const pictureTasks = {
  async work(kind: Kind, name: keyof typeof worker, task: unknown): Promise<unknown> {
    const filename = new URL('./worker.ts', import.meta.url).href
    const kept = pools.get(kind) ?? { pool: new Piscina({ filename, ...kinds[kind] }), tasks: 0 }
    const isLast = kind === 'developing' && ++kept.tasks === MOST_DEVELOPED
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
