/** So many photographs say as much as 50,000, whose names would take megabytes and hold up the window. */
const MOST = 1000

/** Long lists in an event keep their beginning; `…_total` tells how many there were. */
export function shortened(data: Readonly<Record<string, unknown>>): Record<string, unknown> {
  const kept: Record<string, unknown> = {}
  for (const [name, value] of Object.entries(data)) {
    const isLong = Array.isArray(value) && value.length > MOST
    kept[name] = isLong ? value.slice(0, MOST) : value
    if (isLong) kept[`${name}_total`] = value.length
  }
  return kept
}
