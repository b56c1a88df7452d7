import { memoize } from '../core/memoize.ts'
import { observe } from '../core/observe.ts'
import type { AppStore, RootState } from '../core/store.ts'

export interface SortHint {
  projectId: string
  /** The engine's name of the sort option. A leading "-" reverses the order. */
  sort: string
}
const hint = memoize((projectId: string | null, sortKey: string, direction: 'asc' | 'desc'): SortHint | null => {
  if (!projectId || sortKey === 'cameraSerial') return null // the engine cannot sort by camera
  const key = sortKey === 'captureTime' ? 'capture_timestamp' : sortKey
  return { projectId, sort: direction === 'desc' ? `-${key}` : key }
})
const selectSortHint = ({ images }: RootState) => hint(images.projectId, images.sortKey, images.sortDirection)

/** Tells the engine the order in which photographs are shown, so that it processes them in the same order. */
export function sortHintWorkflow(store: AppStore, send: (hint: SortHint) => unknown): void {
  observe(store, selectSortHint, now => now && send(now))
}
