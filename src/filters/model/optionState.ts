import type { Filters, FilterValue } from '../../images/model/filter.ts'

export type FilterOptionState = 'inactive' | 'active' | 'disabled'

/** Of a button that filters by one value: one that nothing has cannot be chosen. */
export function filterOptionState(
  filters: Filters,
  type: string,
  value: FilterValue,
  count: number,
): FilterOptionState {
  if (!count) return 'disabled'
  return filters[type]?.param.includes(value) ? 'active' : 'inactive'
}
