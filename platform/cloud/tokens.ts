import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { TokenClaims } from './contract.ts'
import type { CloudData } from './data.ts'

/** What a token is good for; one made for another use is refused. */
export type TokenUse = 'app' | 'web' | 'browser' | 'link'
interface Claims extends TokenClaims {
  use: TokenUse
  /** Makes every token another one. */
  jti: string
}
export type Tokens = ReturnType<typeof createTokens>

const DAY_S = 24 * 3600
const LIFETIME_S = { app: DAY_S, web: DAY_S, browser: 30 * DAY_S, link: DAY_S }
/** Weddings have a season: who comes back after a long winter is still signed in. */
const REFRESH_LIFETIME_MS = 400 * DAY_S * 1000

export function createTokens(data: CloudData, lifetimeForTests: () => number | undefined) {
  const sign = (text: string) => createHmac('sha256', data.key).update(text).digest('base64url')

  return {
    issue(use: TokenUse, user: string): string {
      const iat = Math.floor(Date.now() / 1000)
      const exp = iat + (use === 'browser' ? LIFETIME_S.browser : (lifetimeForTests() ?? LIFETIME_S[use]))
      const claims: Claims = { sub: `User:${user}`, iat, exp, use, jti: randomBytes(9).toString('base64url') }
      const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`
      return `${text}.${sign(text)}`
    },

    /** The user of a token made here for this use, unless it is forged or too old. */
    findUser(use: TokenUse, token: string | undefined) {
      const [header, payload, signature] = (token ?? '').split('.')
      if (!signature || !isSame(signature, sign(`${header}.${payload}`))) return undefined
      const claims = JSON.parse(Buffer.from(payload!, 'base64url').toString()) as Claims
      if (claims.use !== use || claims.exp * 1000 <= Date.now()) return undefined
      return data.findUser(claims.sub.replace('User:', ''))
    },

    /**
     * Addresses and links stand in lists of running programs, which every user of the machine can read: each signs in once,
     * and tells until then whom.
     */
    findUserOnce(use: 'web' | 'link', token: string | undefined, { signsIn }: { signsIn: boolean }) {
      const user = this.findUser(use, token)
      if (!user || data.isLinkSpent(hash(token!))) return undefined
      if (signsIn) data.spendLink(hash(token!), Date.now() + LIFETIME_S[use] * 1000)
      return user
    },

    /** Earlier ones stay valid: an answer that got lost must not sign anybody out. */
    issueRefreshToken(user: string): string {
      const token = randomBytes(32).toString('base64url')
      data.addRefreshToken(hash(token), user, Date.now() + REFRESH_LIFETIME_MS)
      return token
    },
    findUserByRefreshToken(token: string) {
      const found = data.findRefreshToken(hash(token))
      return found && data.findUser(found.user)
    },

    /** Ties a form to the browser that asked for it, known by its cookie. */
    formToken: (cookie: string) => sign(`form:${cookie}`),
  }
}

export const isSame = (a: string, b: string) => timingSafeEqual(Buffer.from(hash(a)), Buffer.from(hash(b)))

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')
const hash = (text: string) => createHash('sha256').update(text).digest('base64url')
