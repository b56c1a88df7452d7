/** So many photographs say as much as 50,000, whose names would take megabytes and hold up the window. */
const MOST = 1000

/** Long lists and records in an event keep their beginning; `…_total` tells how many entries there were. */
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
