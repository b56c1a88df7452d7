import { type PersistedValue, persistedJson } from '../core/persistedValue.ts'
import { appStore } from '../core/store.ts'
import { selectActiveFilterTypes, selectActiveProjectId } from '../projects/select.ts'
import { addActiveFilterType } from '../projects/state.ts'

/** Projects in which a filter was already shown automatically. */
type FirstUses = Readonly<Record<string, true>>

const stores: Partial<Record<string, PersistedValue<FirstUses>>> = {
  SHOW_BY_RATING: persistedJson<FirstUses>('filter-tracking-star-rated-once', {}),
  SHOW_BY_COLOR: persistedJson<FirstUses>('filter-tracking-color-rated-once', {}),
  SHOW_BY_TAG: persistedJson<FirstUses>('filter-tracking-tagged-once', {}),
}

/** Returns null for filters that are never shown automatically. */
export const filterFirstUseStore = (filterKind: string) => stores[filterKind] ?? null

/**
 * Shows a filter beside the photographs, once in each project. A photographer who gives the first star will look for
 * the filter.
 */
export function revealFilterOnce(filterKind: string): void {
  const state = appStore.getState()
  const projectId = selectActiveProjectId(state)
  const uses = filterFirstUseStore(filterKind)
  if (!projectId || !uses || uses.get()[projectId]) return
  uses.set(known => ({ ...known, [projectId]: true }))
  if (!selectActiveFilterTypes(state).includes(filterKind))
    appStore.dispatch(addActiveFilterType({ projectId, filter: filterKind }))
}

/** Allows the filters to be shown automatically again, because new photographs came into the project. */
export function forgetFirstUses(projectId: string): void {
  for (const store of Object.values(stores))
    store!.set(uses => {
      const { [projectId]: known, ...others } = uses
      return known ? others : uses
    })
}
