import type { EngineError } from '../../../platform/engine/contract.ts'

/** An answer or an error. Requests never throw: the caller decides what the photographer reads. */
export type RequestResult<T> = { data: T; error?: undefined } | { data?: undefined; error: RequestError }
export interface RequestError {
  /** The HTTP status; absent when the answer had none. */
  status?: number
  data: unknown
}
/** The result when the engine does not answer. */
export const offlineResult = { error: { status: 503, data: 'OFFLINE' } } as const

/** Returns the single errors of a refusal if the engine names any, otherwise the error itself. */
export function toEngineErrorItems(error: RequestError): RequestError | { items: EngineError[] } {
  const { errors } = Object(error.data) as { errors?: EngineError[] }
  return Array.isArray(errors) && errors.length ? { items: errors } : error
}
