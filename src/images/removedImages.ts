/**
 * When images were gone from the engine, keyed by image id; Infinity while it is still removing them. A list that was
 * requested before would bring them back.
 */
const removedAt = new Map<string, number>()

/** Images that the engine has added to the list while they were being removed. Some may have been found in a subfolder. */
export const addedWhileRemoving = new Set<string>()

export async function whileRemoving<Result>(ids: readonly string[], work: Promise<Result>): Promise<Result> {
  for (const id of ids) removedAt.set(id, Number.POSITIVE_INFINITY)
  try {
    return await work
  } finally {
    for (const id of ids) removedAt.set(id, performance.now())
  }
}

/** Whether an image was removed after `askedAt`, so that what the engine was asked then is out of date. */
export const wasRemovedSince = (id: string, askedAt: number): boolean =>
  (removedAt.get(id) ?? Number.NEGATIVE_INFINITY) > askedAt

export const withoutRemoved = <One extends { id: string }>(images: One[], askedAt: number): One[] =>
  removedAt.size ? images.filter(({ id }) => !wasRemovedSince(id, askedAt)) : images
