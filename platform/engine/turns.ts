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
