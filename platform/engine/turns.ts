import { setImmediate as nextTurn } from 'node:timers/promises'

const last = new Map<string, Promise<unknown>>()

/**
 * Runs work that concerns the files of several projects, after other work on any of them. `work` must not ask for
 * another turn.
 */
export const inTurns = <Result>(projects: Iterable<string>, work: () => Promise<Result>): Promise<Result> =>
  [...new Set(projects)].sort().reduceRight((next, project) => () => inTurn(project, next), work)()

/** Runs work on a project's files after the previous work has ended, such as listing its folder or renaming files. */
export function inTurn<Result>(project: string, work: () => Promise<Result>): Promise<Result> {
  const turn = (last.get(project) ?? Promise.resolve()).then(work)
  last.set(
    project,
    turn.catch(() => {}),
  )
  return turn
}

/** Runs long work in small steps, so that requests are answered in between. */
export async function inSlices<Item>(items: Item[], signal: AbortSignal | undefined, work: (slice: Item[]) => void) {
  for (let from = 0; from < items.length; from += 250) {
    signal?.throwIfAborted()
    work(items.slice(from, from + 250))
    await nextTurn()
  }
}
