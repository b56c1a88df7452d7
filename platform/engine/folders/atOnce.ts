const AT_ONCE = 16

/**
 * Runs `work` for each item, several at a time, as disks are faster that way. After a failure it starts no more, waits
 * for those under way, and throws the first error.
 */
export async function atOnce<Item>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<unknown>,
  count = AT_ONCE,
): Promise<void> {
  const left = items[Symbol.iterator]()
  let failure: { error: unknown } | undefined
  const take = async () => {
    for (let next = left.next(); !next.done && !failure; next = left.next())
      await work(next.value).catch(error => {
        failure ??= { error }
      })
  }
  await Promise.all(Array.from({ length: count }, take))
  if (failure) throw failure.error
}

/** Whether `isIt` is true for any item. Once one is found, no others are asked. */
export async function isAnyOf<Item>(items: Iterable<Item>, isIt: (item: Item) => Promise<boolean>): Promise<boolean> {
  let isAny = false
  await atOnce(items, async item => {
    if (!isAny && (await isIt(item))) isAny = true // not `isAny ||= await isIt(item)`: a later "no" would undo it
  })
  return isAny
}
