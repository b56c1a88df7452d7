import { engineAddress } from '../../../platform/engine/contract.ts'

/** There may be no window, because selectors are also tested without one. */
const { quorrinPort = 0, quorrinSecret = '' } = globalThis.window?.tessaryApi.environment ?? {}

/** The start of all addresses of the local engine. It changes with each run, so never store it. */
export const quorrinBaseUrl = engineAddress(quorrinPort, quorrinSecret)
/**
 * A browser opens six connections to a host. Under this second host name, large pictures have six of their own, so that
 * a rating never waits for them.
 */
export const quorrinPreviewUrl = engineAddress(quorrinPort, quorrinSecret, '127.0.0.1')

/** Add this to each request: otherwise the browser would note its address on the disk, if only for a moment. */
export const unstored = { cache: 'no-store' } satisfies RequestInit

/** Makes the engine draw a picture in an AI preset. */
export function appendStyleQuery(address: string, styleId: string, modelId?: string): string {
  const model = modelId ? `&model_id=${encodeURIComponent(modelId)}` : ''
  return `${address}${address.includes('?') ? '&' : '?'}style_id=${encodeURIComponent(styleId)}${model}`
}
