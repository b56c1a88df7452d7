/** Running renames of photographs. Until the images are read again, the page has their old paths. */
const underWay = new Set<Promise<unknown>>()

export async function whileNaming<Result>(work: Promise<Result>): Promise<Result> {
  underWay.add(work)
  try {
    return await work
  } finally {
    underWay.delete(work)
  }
}

/** Resolves when all renames are done. Await it before you use paths. Returns undefined when none is running. */
export const namesSettled = (): Promise<unknown> | undefined =>
  underWay.size ? Promise.allSettled(underWay) : undefined
