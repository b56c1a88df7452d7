/** Running renames of photographs. Until the images are read again, the page has their old paths. */
const running = new Set<Promise<unknown>>()

export async function whileRenaming<Result>(work: Promise<Result>): Promise<Result> {
  running.add(work)
  try {
    return await work
  } finally {
    running.delete(work)
  }
}

/** Resolves when all renames are done. Await it before you use paths. Returns undefined when none is running. */
export const renamesFinished = (): Promise<unknown> | undefined =>
  running.size ? Promise.allSettled(running) : undefined
