import type { IncomingMessage } from 'node:http'

/** The only page that may ask. Anything else would let any web site that the user opens read the photographs. */
export const PAGE = 'http://tessary.localhost'

export function mayAsk({ headers }: IncomingMessage): boolean {
  return /^(localhost|127\.0\.0\.1)(:\d+)?$/.test(headers.host ?? '') && (headers.origin ?? PAGE) === PAGE
}
