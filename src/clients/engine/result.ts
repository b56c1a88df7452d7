import type { EngineError } from '../../../platform/engine/contract.ts'

/** Never an exception: what went wrong is a value, and the caller decides what the photographer reads. */
export type RequestResult<T> = { data: T; error?: undefined } | { data?: undefined; error: RequestError }
export interface RequestError {
  /** Absent when the answer had none. */
  status?: number
  data: unknown
}
/** The engine did not answer. */
export const offlineResult = { error: { status: 503, data: 'OFFLINE' } } as const

/** The single errors of a refusal, where the engine names any. */
export function toEngineErrorItems(error: RequestError): RequestError | { items: EngineError[] } {
  const { errors } = Object(error.data) as { errors?: EngineError[] }
  return Array.isArray(errors) && errors.length ? { items: errors } : error
}
