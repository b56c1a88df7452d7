/** New names of photographs that are under way: until the images are read anew, the paths that the page has are old. */
const underWay = new Set<Promise<unknown>>()

export async function whileNaming<Result>(work: Promise<Result>): Promise<Result> {
  underWay.add(work)
  try {
    return await work
  } finally {
    underWay.delete(work)
  }
}

/** For whoever is about to take paths: nothing when these hold already. */
export const namesSettled = (): Promise<unknown> | undefined =>
  underWay.size ? Promise.allSettled(underWay) : undefined
