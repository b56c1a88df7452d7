import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { TokenClaims } from './contract.ts'
import type { CloudData } from './data.ts'

/** What a token may be used for. It is refused for any other use. */
type TokenUse = 'app' | 'web' | 'browser' | 'link'
interface Claims extends TokenClaims {
  use: TokenUse
  /** Makes every token unique. */
  jti: string
}
export type Tokens = ReturnType<typeof createTokens>

const DAY_S = 24 * 3600
const LIFETIME_S = { app: DAY_S, web: DAY_S, browser: 30 * DAY_S, link: DAY_S }
/** Weddings are seasonal, so photographers should still be signed in after a long winter. */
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

    /** Returns the user of a token, unless it is forged, expired or meant for another use. */
    findUser(use: TokenUse, token: string | undefined) {
      const [header, payload, signature] = (token ?? '').split('.')
      if (!signature || !isSame(signature, sign(`${header}.${payload}`))) return undefined
      const claims = JSON.parse(Buffer.from(payload!, 'base64url').toString()) as Claims
      if (claims.use !== use || claims.exp * 1000 <= Date.now()) return undefined
      return data.findUser(claims.sub.replace('User:', ''))
    },

    /**
     * Every user of the machine can see addresses and links among the arguments of running programs. So each signs in
     * only once. Until then, it only reveals whom.
     */
    findUserOnce(use: 'web' | 'link', token: string | undefined, { signsIn }: { signsIn: boolean }) {
      const user = this.findUser(use, token)
      if (!user || data.isLinkSpent(hash(token!))) return undefined
      if (signsIn) data.spendLink(hash(token!), Date.now() + LIFETIME_S[use] * 1000)
      return user
    },

    /** Issues another refresh token. Earlier ones stay valid, so that a lost answer does not sign anybody out. */
    issueRefreshToken(user: string): string {
      const token = randomBytes(32).toString('base64url')
      data.addRefreshToken(hash(token), user, Date.now() + REFRESH_LIFETIME_MS)
      return token
    },
    findUserByRefreshToken(token: string) {
      const found = data.findRefreshToken(hash(token))
      return found && data.findUser(found.user)
    },

    /** Returns a token that ties a form to the browser that requested it, identified by its cookie. */
    formToken: (cookie: string) => sign(`form:${cookie}`),
  }
}

export const isSame = (a: string, b: string) => timingSafeEqual(Buffer.from(hash(a)), Buffer.from(hash(b)))

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')
const hash = (text: string) => createHash('sha256').update(text).digest('base64url')
