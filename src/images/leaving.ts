/**
 * Images that left the list before the engine has let go of them: one read meanwhile would bring them back. With when it
 * did, since an older list may still be on its way.
 */
const leftAt = new Map<string, number>()

export async function whileLeaving<Result>(ids: readonly string[], work: Promise<Result>): Promise<Result> {
  for (const id of ids) leftAt.set(id, Number.POSITIVE_INFINITY)
  try {
    return await work
  } finally {
    for (const id of ids) leftAt.set(id, performance.now())
  }
}

/** For what the engine said when it was asked at a certain time. */
export const hasLeft = (id: string, askedAt: number): boolean => (leftAt.get(id) ?? Number.NEGATIVE_INFINITY) > askedAt

export const withoutLeaving = <One extends { id: string }>(images: One[], askedAt: number): One[] =>
  leftAt.size ? images.filter(({ id }) => !hasLeft(id, askedAt)) : images
