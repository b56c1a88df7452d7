import { ExternalStore } from '../../core/externalStore.ts'
import { cloudApi } from '../cloud/api.ts'
import { clearCloudResponseCache } from '../cloud/cache.ts'
import { type CloudSession, provideSession } from '../cloud/session.ts'
import { request } from '../engine/request.ts'
import { readClaims, userIdOf } from './claims.ts'
import { encryptedTexts } from './encryptedTexts.ts'

const FIRST_REFRESH_AFTER_MS = 30_000
const REFRESH_EVERY_MS = 24 * 3600_000
const OFFLINE_SESSION_MS = 30 * 24 * 3600_000
const WEB_TOKEN_MARGIN_MS = 60_000

type Renewal = Awaited<ReturnType<CloudSession['renewTokens']>>

/**
 * The three tokens of the signed-in user: the app token authorises requests, the web token opens the account pages
 * signed in, and the refresh token renews both.
 */
class AuthTokenStore extends ExternalStore<{ isReady: boolean }> implements CloudSession {
  private tokens = encryptedTexts({ app: 'auth:token:tessary', web: 'auth:token:web', refresh: 'auth:token:refresh' })
  private renewal: Promise<Renewal> | undefined
  /** Changes whenever a user signs out or another one signs in. Answers to an earlier session come too late. */
  session = 0

  getSnapshot = () => this.stabiliseSnapshot({ isReady: this.getToken() !== null })

  /** Await this before you ask who is signed in. */
  async load(): Promise<void> {
    await this.tokens.load()
    this.notifySubscribers()
  }

  getToken = (): string | null => this.tokens.get('app')
  getWebToken = (): string | null => this.tokens.get('web')
  /**
   * Returns the web token and forgets it. Each is used only once, because anyone at the machine can read the address
   * with which a browser is started.
   */
  takeWebToken(): string | null {
    const token = this.getWebToken()
    this.setWebToken('')
    return token
  }
  getRefreshToken = (): string | null => this.tokens.get('refresh')
  setToken(token: string): void {
    const former = this.getUserId()
    if (former !== userIdOf(token)) clearCloudResponseCache() // it describes another user
    if (former !== null && former !== userIdOf(token)) this.session++
    this.set('app', token)
  }
  setWebToken = (token: string): void => this.set('web', token)
  setRefreshToken = (token: string): void => this.set('refresh', token)
  clearTokens(): void {
    this.session++
    this.tokens.clear()
    this.notifySubscribers()
  }

  /**
   * Keeps only the refresh token, because the cloud has refused the tokens. If that was due to a wrong clock, the cloud
   * may accept it at the next start.
   */
  keepOnlyRefreshToken(): void {
    const refreshToken = this.getRefreshToken()
    this.clearTokens()
    if (refreshToken) this.setRefreshToken(refreshToken)
  }

  /**
   * Starts a session with a new app token. Returns false when the cloud refuses it. Any web site can offer a link with
   * a token, so the current user stays signed in until the cloud has accepted another user's token.
   */
  async tessaryTokenReceived(appToken: string | null | undefined): Promise<boolean> {
    if (!appToken) return false
    const userId = this.getUserId()
    if (userId === null || userId === userIdOf(appToken)) this.setToken(appToken)
    const { data, error } = await cloudApi.swapTessaryTokenForWebToken(appToken)
    if (error) {
      console.warn('No web token for the app token', error)
      return false
    }
    this.setToken(appToken)
    this.setWebToken(data.access_token)
    this.setRefreshToken(data.refresh_token)
    void this.sendUserToEngine()
    return true
  }

  refreshTokens = async (): Promise<boolean> => (await this.renewTokens()) === 'renewed'
  /** Renews the tokens. Calls during a renewal share its result. */
  renewTokens(): Promise<Renewal> {
    this.renewal ??= this.renew().finally(() => {
      this.renewal = undefined
    })
    return this.renewal
  }
  private async renew(): Promise<Renewal> {
    const refreshToken = this.getRefreshToken()
    if (!refreshToken) return 'refused'
    const { data, error } = await cloudApi.refreshToken(refreshToken)
    if (this.getRefreshToken() !== refreshToken) return 'refused' // a late answer must not sign anyone in again
    if (error) {
      console.warn('The tokens could not be renewed', error)
      return error.status! >= 500 || error.status === 429 ? 'unanswered' : 'refused'
    }
    return (await this.tessaryTokenReceived(data.access_token)) ? 'renewed' : 'refused'
  }

  /** Call this once in each run. */
  initializeAutomaticRefresh(): void {
    setTimeout(() => this.refreshTokens(), FIRST_REFRESH_AFTER_MS)
    setInterval(() => this.refreshTokens(), REFRESH_EVERY_MS)
  }

  isWebTokenStale(): boolean {
    const token = this.getWebToken()
    if (!token) return this.getRefreshToken() !== null
    const { exp = Number.POSITIVE_INFINITY } = readClaims(token) ?? {}
    return exp * 1000 - Date.now() < WEB_TOKEN_MARGIN_MS
  }
  async getValidWebToken(): Promise<string | null> {
    if (this.isWebTokenStale()) await this.refreshTokens()
    return this.getWebToken()
  }

  get validOnlineSession(): boolean {
    return this.getRefreshToken() !== null
  }
  get validOfflineSession(): boolean {
    const { iat = 0 } = readClaims(this.getToken()) ?? {}
    return iat * 1000 + OFFLINE_SESSION_MS > Date.now()
  }
  getUserId = (): string | null => userIdOf(this.getToken())

  /** Tells the engine who is signed in, because it works for that user. */
  async sendUserToEngine(): Promise<void> {
    const token = this.getToken()
    const userId = this.getUserId()
    if (!token || !userId) return
    const { error } = await request('sendAuthMetaData', {
      body: { meta: { token, userId, version: tessaryApi.app.version ?? '' } },
    })
    if (error) console.warn('The engine does not know who is signed in', error)
  }

  private set(name: 'app' | 'web' | 'refresh', token: string): void {
    this.tokens.set(name, token)
    this.notifySubscribers()
  }
}

export const authTokenStore = new AuthTokenStore()
provideSession(authTokenStore)
