import type { IncomingHttpHeaders } from 'node:http'
import { APPLICATION_ORIGIN } from './contract.ts'

/**
 * Whether a request may be answered. Any web site can send requests to this machine, or point a name of its own at it, so
 * the Host must be this machine's address, and a page that asks must be the application's or one of ours.
 */
export function mayAsk(headers: IncomingHttpHeaders): boolean {
  const host = headers.host ?? ''
  if (!/^127\.0\.0\.1(:\d+)?$/.test(host)) return false
  const page = headers.origin ?? originOf(headers.referer)
  if (page) return page === APPLICATION_ORIGIN || page === `http://${host}`
  // Browsers say where a request without an origin comes from: "none" is the address bar or another program.
  return ['none', 'same-origin', undefined].includes(headers['sec-fetch-site'] as string | undefined)
}

const originOf = (address?: string) => (address ? (URL.parse(address)?.origin ?? 'null') : undefined)
