import { engineAddress } from '../../../platform/engine/contract.ts'

/** Selectors are also tested without a window. */
const { quorrinPort = 0, quorrinSecret = '' } = globalThis.window?.tessaryApi.environment ?? {}

/** What all addresses of the local engine begin with; it is gone with the run, so nothing that lasts may hold it. */
export const quorrinBaseUrl = engineAddress(quorrinPort, quorrinSecret)
/** A browser opens six connections to a host. Large pictures have their own six, so that a rating never waits for them. */
export const quorrinPreviewUrl = engineAddress(quorrinPort, quorrinSecret, '127.0.0.1')

/** For each request: the browser would note its address on the disk, if only for a moment. */
export const unstored = { cache: 'no-store' } satisfies RequestInit

/** Has the engine draw a picture in a style. */
export function appendStyleQuery(address: string, styleId: string, modelId?: string): string {
  const model = modelId ? `&model_id=${encodeURIComponent(modelId)}` : ''
  return `${address}${address.includes('?') ? '&' : '?'}style_id=${encodeURIComponent(styleId)}${model}`
}
