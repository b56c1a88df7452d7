/**
 * Values by id, for slices that hold one for each of thousands of images. The map is split into small drawers, so that
 * a change copies some hundred entries instead of all. Ids end in random digits, which spread them evenly. The
 * functions that change a map are for reducers with drafts.
 */
export type IdMap<Value> = Record<string, Record<string, Value>>
export type IdSet = IdMap<true>

export const getById = <Value>(map: IdMap<Value>, id: string): Value | undefined => map[drawerOf(id)]?.[id]
export const idsOf = (map: IdMap<unknown>): string[] => Object.values(map).flatMap(Object.keys)

export function putId<Value>(map: IdMap<Value>, id: string, value: Value): void {
  const drawer = drawerOf(id)
  map[drawer] ??= {}
  map[drawer][id] = value
}

export function dropId(map: IdMap<unknown>, id: string): void {
  delete map[drawerOf(id)]?.[id]
}

export function idMapOf<Value>(entries: Iterable<readonly [string, Value]>): IdMap<Value> {
  const map: IdMap<Value> = {}
  for (const [id, value] of entries) putId(map, id, value)
  return map
}

const drawerOf = (id: string) => id.slice(-2)
