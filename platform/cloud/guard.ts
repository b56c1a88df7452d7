import type { IncomingHttpHeaders } from 'node:http'
import { APPLICATION_ORIGIN } from './contract.ts'

/**
 * Whether a request may be answered. Any web site can send requests to this machine or point a domain name at it. So
 * the Host header must be this machine's address, and the requesting page must be the application's or one of ours.
 */
export function mayAsk(headers: IncomingHttpHeaders): boolean {
  const host = headers.host ?? ''
  if (!/^127\.0\.0\.1(:\d+)?$/.test(host)) return false
  const page = headers.origin ?? originOf(headers.referer)
  if (page) return page === APPLICATION_ORIGIN || page === `http://${host}`
  // For requests without an origin, browsers name the kind of source. "none" is the address bar or another program.
  return ['none', 'same-origin', undefined].includes(headers['sec-fetch-site'] as string | undefined)
}

const originOf = (address?: string) => (address ? (URL.parse(address)?.origin ?? 'null') : undefined)
