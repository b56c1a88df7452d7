/**
 * When images were gone from the engine, keyed by image id; Infinity while it is still removing them. A list that was
 * requested before would bring them back.
 */
const removedAt = new Map<string, number>()
/** Images that the engine has found while it was still removing them. */
const foundAgain = new Set<string>()

/** Returns the result of the work, and whether the engine has found any of the images again meanwhile. */
export async function whileRemoving<Result>(ids: readonly string[], work: Promise<Result>) {
  for (const id of ids) removedAt.set(id, Number.POSITIVE_INFINITY)
  try {
    return { result: await work, areBack: ids.some(id => foundAgain.has(id)) }
  } finally {
    for (const id of ids) {
      removedAt.set(id, performance.now())
      foundAgain.delete(id)
    }
  }
}

/** Whether an image that the engine has found is still being removed. It may have been moved into a subfolder. */
export function isFoundWhileRemoving(id: string): boolean {
  const isRemoving = removedAt.get(id) === Number.POSITIVE_INFINITY
  if (isRemoving) foundAgain.add(id)
  return isRemoving
}

export const withoutRemoved = <One extends { id: string }>(images: One[], askedAt: number): One[] =>
  removedAt.size ? images.filter(({ id }) => (removedAt.get(id) ?? 0) <= askedAt) : images
