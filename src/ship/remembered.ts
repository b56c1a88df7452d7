import { persistedFlag, persistedJson, persistedNullableFlag } from '../core/persistedValue.ts'
import type { RememberedProjectShipValues, RememberedShipValues } from './model/formValues.ts'

export const shipFormValuesStore = persistedJson<RememberedShipValues>('ship:form-values', {})
/** By the id of the project. */
export const shipFormValuesProjectSpecific = persistedJson<Record<string, RememberedProjectShipValues>>(
  'ship:form-values-project-specific',
  {},
)

/** By the id of the project, in seconds since 1970. */
export const projectsLastShipTimestamp = persistedJson<Record<string, number>>('projects-last-ship-timestamp', {})
export function markProjectShipped(projectId: string): number {
  const now = Math.floor(Date.now() / 1000)
  projectsLastShipTimestamp.set(times => ({ ...times, [projectId]: now }))
  return now
}

/** null: never. */
export const hasShippedWithEdit = persistedNullableFlag('has-shipped-with-edit')
/** Files are dragged out without the steps that explain it. */
export const skipDragDropPreflightStore = persistedFlag('skip-dragdrop-preflight')

const warnings = new Map<string, ReturnType<typeof persistedNullableFlag>>()
/** Of one kind of issue; false: the photographer has put it away. */
export function shipWarningStore(status: string) {
  const stored = warnings.get(status) ?? persistedNullableFlag(`ship-${status}-warning`)
  warnings.set(status, stored)
  return stored
}
