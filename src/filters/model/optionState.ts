import type { Filters, FilterValue } from '../../images/model/filter.ts'

export type FilterOptionState = 'inactive' | 'active' | 'disabled'

/** Returns the state of a button that filters by one value. It is disabled if no image has the value. */
export function filterOptionState(
  filters: Filters,
  type: string,
  value: FilterValue,
  count: number,
): FilterOptionState {
  if (!count) return 'disabled'
  return filters[type]?.param.includes(value) ? 'active' : 'inactive'
}
