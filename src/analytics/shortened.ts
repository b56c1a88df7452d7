/** This many photographs say as much as 50,000, whose ids would take megabytes and block the window. */
const MOST = 1000

/** Shortens long lists and records in an event to their beginning. `…_total` gives the full number of entries. */
export function shortened(data: Readonly<Record<string, unknown>>): Record<string, unknown> {
  const kept: Record<string, unknown> = {}
  for (const [name, value] of Object.entries(data)) {
    const total = countOf(value)
    kept[name] = total > MOST ? beginningOf(value as object) : value
    if (total > MOST) kept[`${name}_total`] = total
  }
  return kept
}

const countOf = (value: unknown): number =>
  Array.isArray(value) ? value.length : typeof value === 'object' && value !== null ? Object.keys(value).length : 0
const beginningOf = (value: object) =>
  Array.isArray(value) ? value.slice(0, MOST) : Object.fromEntries(Object.entries(value).slice(0, MOST))
