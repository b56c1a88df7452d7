import { timingSafeEqual } from 'node:crypto'
import type { IncomingMessage } from 'node:http'

/** The only page that may ask. Anything else would let any web site that the user opens read the photographs. */
export const PAGE = 'http://tessary.localhost'

/** What somebody asks for who knows the secret of the run, which every address begins with; of all others nothing. */
export function readAsked({ headers, url = '' }: IncomingMessage, secret: string): string | undefined {
  const [, given = ''] = url.split('/', 2)
  const mayAsk =
    isSame(given, secret) &&
    /^(localhost|127\.0\.0\.1)(:\d+)?$/.test(headers.host ?? '') &&
    (headers.origin ?? PAGE) === PAGE
  return mayAsk ? url.slice(1 + given.length) : undefined
}

/** Takes the same time however much of it was guessed. */
function isSame(given: string, secret: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(secret)]
  return one.length === other.length && timingSafeEqual(one, other)
}
