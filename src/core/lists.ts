const NAMED = 20

/** Lists the first twenty ids for a log line, and says how many more there are. */
export function truncatedIdList(ids: readonly string[]): string {
  const more = ids.length - NAMED
  return more > 0 ? `${ids.slice(0, NAMED).join(', ')} … and ${more} more` : ids.join(', ')
}
