import { createSelector } from '@reduxjs/toolkit'
import type { RootState } from '../core/store.ts'
import { selectProjectsSortDirection, selectProjectsSortKey } from '../preferences/select.ts'
import { selectProjectsForTab } from '../projects/select.ts'
import { sortProjects } from './model/sortProjects.ts'

/**
 * What one tab of the home page lists, in the order that the photographer chose. Names that go "down" go from A to Z, as
 * dates begin with the newest. The ids stay the same list while only the projects change.
 */
export const selectHomeProjectIds = createSelector(
  [
    (state: RootState, tab: string) => selectProjectsForTab(state, tab),
    (state: RootState) => selectProjectsSortKey(state),
    (state: RootState) => selectProjectsSortDirection(state),
  ],
  (projects, key, direction) => {
    const isTurned = key === 'name'
    return sortProjects(projects, key, (direction === 'desc') === isTurned ? 'asc' : 'desc').map(({ id }) => id)
  },
  { memoizeOptions: { resultEqualityCheck: sameList } },
)

export function sameList<Item>(a: readonly Item[], b: readonly Item[]): boolean {
  return a.length === b.length && a.every((item, at) => item === b[at])
}
