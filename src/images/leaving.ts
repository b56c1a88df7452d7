/**
 * When images were gone from the engine, keyed by image id; Infinity while it is still removing them. A list that was
 * requested before would bring them back.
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

/** Whether an image was removed after `askedAt`, so that what the engine was asked then is out of date. */
export const hasLeft = (id: string, askedAt: number): boolean => (leftAt.get(id) ?? Number.NEGATIVE_INFINITY) > askedAt

export const withoutLeaving = <One extends { id: string }>(images: One[], askedAt: number): One[] =>
  leftAt.size ? images.filter(({ id }) => !hasLeft(id, askedAt)) : images
