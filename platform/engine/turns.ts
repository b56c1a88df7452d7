import { setImmediate as nextTurn } from 'node:timers/promises'

const last = new Map<string, Promise<unknown>>()

/** What concerns the files of several of them waits for all. Whoever has a turn asks for no other one. */
export const inTurns = <Result>(projects: Iterable<string>, work: () => Promise<Result>): Promise<Result> =>
  [...new Set(projects)].sort().reduceRight((next, project) => () => inTurn(project, next), work)()

/** One after another for each project: listing its folder, and giving its files other names. */
export function inTurn<Result>(project: string, work: () => Promise<Result>): Promise<Result> {
  const turn = (last.get(project) ?? Promise.resolve()).then(work)
  last.set(
    project,
    turn.catch(() => {}),
  )
  return turn
}

/** Long work in small steps, so that requests are answered in between. */
export async function inSlices<Item>(items: Item[], signal: AbortSignal | undefined, work: (slice: Item[]) => void) {
  for (let from = 0; from < items.length; from += 250) {
    signal?.throwIfAborted()
    work(items.slice(from, from + 250))
    await nextTurn()
  }
}
