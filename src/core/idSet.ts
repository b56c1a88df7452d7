/**
 * A set of ids for the store: plain data, and adding one copies some hundred ids, not tens of thousands. The ids lie
 * in drawers by their last two characters, which are spread evenly.
 */
export type IdSet = Record<string, string[]>

export function hasId(set: IdSet, id: string): boolean {
  return set[drawerOf(id)]?.includes(id) ?? false
}

export function withId(set: IdSet, id: string): IdSet {
  const drawer = drawerOf(id)
  return hasId(set, id) ? set : { ...set, [drawer]: [...(set[drawer] ?? []), id] }
}

export function withoutIds(set: IdSet, ids: readonly string[]): IdSet {
  const next = { ...set }
  for (const [drawer, gone] of Map.groupBy(ids, drawerOf))
    if (next[drawer]) next[drawer] = next[drawer].filter(id => !gone.includes(id))
  return next
}

export function idSetOf(ids: Iterable<string>): IdSet {
  const drawers = new Map<string, Set<string>>()
  for (const id of ids) {
    const drawer = drawerOf(id)
    if (!drawers.has(drawer)) drawers.set(drawer, new Set())
    drawers.get(drawer)!.add(id)
  }
  return Object.fromEntries([...drawers].map(([drawer, held]) => [drawer, [...held]]))
}

export const idsIn = (set: IdSet): string[] => Object.values(set).flat()

const drawerOf = (id: string) => id.slice(-2)
