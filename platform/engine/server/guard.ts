import { timingSafeEqual } from 'node:crypto'
import type { IncomingMessage } from 'node:http'

/** The only page that may send requests. Otherwise any web site that the user opens could read the photographs. */
export const PAGE = 'http://tessary.localhost'

/**
 * Returns the rest of the address if it begins with the secret of the run, otherwise undefined. Other users of the
 * machine can reach the port too, so only the application's page and main process know the secret.
 */
export function readAuthorizedPath({ headers, url = '' }: IncomingMessage, secret: string): string | undefined {
  const [, given = ''] = url.split('/', 2)
  const mayAsk =
    isSame(given, secret) &&
    /^(localhost|127\.0\.0\.1)(:\d+)?$/.test(headers.host ?? '') &&
    (headers.origin ?? PAGE) === PAGE
  return mayAsk ? url.slice(1 + given.length) : undefined
}

/** Compares in constant time, so that the time reveals nothing about the secret. */
function isSame(given: string, secret: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(secret)]
  return one.length === other.length && timingSafeEqual(one, other)
}
