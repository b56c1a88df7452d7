import { observe } from '../core/observe.ts'
import { remember } from '../core/remember.ts'
import type { AppStore, RootState } from '../core/store.ts'

export interface SortHint {
  projectId: string
  /** As the engine names it; "-" before it turns the order round. */
  sort: string
}
const hint = remember((projectId: string | null, sortKey: string, direction: 'asc' | 'desc'): SortHint | null => {
  if (!projectId || sortKey === 'cameraSerial') return null // the engine does not know the order of cameras
  const key = sortKey === 'captureTime' ? 'capture_timestamp' : sortKey
  return { projectId, sort: direction === 'desc' ? `-${key}` : key }
})
const selectSortHint = ({ images }: RootState) => hint(images.projectId, images.sortKey, images.sortDirection)

/** Tells the engine in which order the photographs show, so that it works in the same. */
export function sortHintWorkflow(store: AppStore, send: (hint: SortHint) => unknown): void {
  observe(store, selectSortHint, now => now && send(now))
}
