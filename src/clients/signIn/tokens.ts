import { useSyncExternalStore } from 'react'
import { ExternalStore } from '../../core/externalStore.ts'
import { cloudApi } from '../cloud/api.ts'
import { clearCloudResponseCache } from '../cloud/cache.ts'
import { request } from '../engine/request.ts'
import { readClaims } from './claims.ts'
import { secretTexts } from './secretTexts.ts'

const FIRST_REFRESH_AFTER_MS = 30_000
const REFRESH_EVERY_MS = 24 * 3600_000
const OFFLINE_SESSION_MS = 30 * 24 * 3600_000
const WEB_TOKEN_MARGIN_MS = 60_000

/**
 * The three tokens of whoever is signed in: the app token authorises requests, the web token opens the account pages
 * signed in, the refresh token renews both.
 */
class AuthTokenStore extends ExternalStore<{ isReady: boolean }> {
  private tokens = secretTexts({ app: 'auth:token:tessary', web: 'auth:token:web', refresh: 'auth:token:refresh' })
  private refresh: Promise<boolean> | undefined

  getSnapshot = () => this.stabiliseSnapshot({ isReady: this.getToken() !== null })

  /** To be awaited before anybody asks who is signed in. */
  async load(): Promise<void> {
    await this.tokens.load()
    this.notifySubscribers()
  }

  getToken = (): string | null => this.tokens.get('app')
  getWebToken = (): string | null => this.tokens.get('web')
  getRefreshToken = (): string | null => this.tokens.get('refresh')
  setToken = (token: string): void => this.set('app', token)
  setWebToken = (token: string): void => this.set('web', token)
  setRefreshToken = (token: string): void => this.set('refresh', token)
  clearTokens(): void {
    this.tokens.clear()
    this.notifySubscribers()
  }

  /** Makes a session of a new app token. False when the cloud does not take it. */
  async tessaryTokenReceived(appToken: string | null | undefined): Promise<boolean> {
    if (!appToken) return false
    const former = this.getUserId()
    this.setToken(appToken)
    if (this.getUserId() !== former) clearCloudResponseCache() // it tells of somebody else
    const { data, error } = await cloudApi.swapTessaryTokenForWebToken()
    if (this.getToken() !== appToken) return false // signed out, or somebody else in, meanwhile
    if (error) {
      console.warn('No web token for the app token', error)
      return false
    }
    this.setWebToken(data.access_token)
    this.setRefreshToken(data.refresh_token)
    void this.tellEngine()
    return true
  }

  /** All who ask while one runs share it. */
  refreshTokens(): Promise<boolean> {
    this.refresh ??= this.renew().finally(() => {
      this.refresh = undefined
    })
    return this.refresh
  }
  private async renew(): Promise<boolean> {
    const refreshToken = this.getRefreshToken()
    if (!refreshToken) return false
    const { data, error } = await cloudApi.refreshToken(refreshToken)
    if (this.getRefreshToken() !== refreshToken) return false // a late answer must not sign anybody in again
    if (error) console.warn('The tokens could not be renewed', error)
    return this.tessaryTokenReceived(data?.access_token)
  }

  /** Once for each run. */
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
  refreshWebToken = async (): Promise<string | null> => ((await this.refreshTokens()) ? this.getWebToken() : null)

  get validOnlineSession(): boolean {
    return this.getRefreshToken() !== null
  }
  get validOfflineSession(): boolean {
    const { iat = 0 } = readClaims(this.getToken()) ?? {}
    return iat * 1000 + OFFLINE_SESSION_MS > Date.now()
  }
  getUserId = (): string | null =>
    readClaims(this.getToken())
      ?.sub?.toString()
      .replace(/^User:/, '') ?? null

  /** The engine works for whoever is signed in. */
  async tellEngine(): Promise<void> {
    const token = this.getToken()
    const userId = this.getUserId()
    if (!token || !userId) return
    const { error } = await request('setSession', {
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

export const useAuthTokenState = () => useSyncExternalStore(authTokenStore.subscribe, authTokenStore.getSnapshot)
