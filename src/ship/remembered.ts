import { persistedFlag, persistedJson, persistedNullableFlag } from '../core/persistedValue.ts'
import type { RememberedProjectShipValues, RememberedShipValues } from './model/formValues.ts'

export const shipFormValuesStore = persistedJson<RememberedShipValues>('ship:form-values', {})
/** Keyed by project id. */
export const shipFormValuesProjectSpecific = persistedJson<Record<string, RememberedProjectShipValues>>(
  'ship:form-values-project-specific',
  {},
)

/** In seconds since 1970, keyed by project id. */
export const projectsLastShipTimestamp = persistedJson<Record<string, number>>('projects-last-ship-timestamp', {})
export function markProjectShipped(projectId: string): number {
  const now = Math.floor(Date.now() / 1000)
  projectsLastShipTimestamp.set(times => ({ ...times, [projectId]: now }))
  return now
}

/** Null if it has never happened. */
export const hasShippedWithEdit = persistedNullableFlag('has-shipped-with-edit')
/** Whether to skip the steps that explain how to drag files. */
export const skipDragDropPreflightStore = persistedFlag('skip-dragdrop-preflight')

const warnings = new Map<string, ReturnType<typeof persistedNullableFlag>>()
/** Returns the stored state of one kind of issue. It is false after the photographer has dismissed it. */
export function shipWarningStore(status: string) {
  const stored = warnings.get(status) ?? persistedNullableFlag(`ship-${status}-warning`)
  warnings.set(status, stored)
  return stored
}
