import { createSelector } from '@reduxjs/toolkit'
import type { RootState } from '../core/store.ts'
import { selectProjectsSortDirection, selectProjectsSortKey } from '../preferences/select.ts'
import { selectProjectsForTab } from '../projects/select.ts'
import { sortProjects } from './model/sortProjects.ts'

/**
 * Returns the project ids for a tab of the home page, in the chosen order. "Descending" sorts dates from newest to
 * oldest, but names from A to Z. The list stays the same while only details of the projects change.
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
