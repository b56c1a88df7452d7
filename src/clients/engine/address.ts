const port = globalThis.window?.tessaryApi.environment.quorrinPort // selectors are also tested without a window

/** Where the local engine answers. The host must read "localhost": the main process knows its answers by that name. */
export const quorrinBaseUrl = `http://localhost:${port}`
/** A browser opens six connections to a host. Large pictures have their own six, so that a rating never waits for them. */
export const quorrinPreviewUrl = quorrinBaseUrl.replace('localhost', '127.0.0.1')

/** Has the engine draw a picture in a style. */
export function appendStyleQuery(address: string, styleId: string, modelId?: string): string {
  const model = modelId ? `&model_id=${encodeURIComponent(modelId)}` : ''
  return `${address}${address.includes('?') ? '&' : '?'}style_id=${encodeURIComponent(styleId)}${model}`
}
