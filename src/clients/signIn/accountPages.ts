import { cloudAddress } from '../cloud/address.ts'
import { openInBrowser } from './openInBrowser.ts'
import { authTokenStore } from './tokens.ts'

/** Opens the page to sign in, or to confirm the account after signing out (`authCheck`). */
export const openSignInPage = ({ authCheck = false } = {}) =>
  openAccountPage('/tessary/auth', authCheck ? { authCheck: 'true' } : {})
export const openCreateAccountPage = () => openAccountPage('/trial/tessary', { backPath: '/tessary/auth' })
export const openDownloadPage = () => openInBrowser(`${cloudAddress('webAccountSiteUrl')}/tessary/download`)

export const openTermsPage = () => openInBrowser(`${cloudAddress('webAccountSiteUrl')}/terms`)

/** Opens the account page in the browser, already signed in. */
export async function openMyAccount(accountId = ''): Promise<void> {
  await authTokenStore.getValidWebToken()
  const query = new URLSearchParams({ accountID: accountId })
  openInBrowser(`${cloudAddress('webAccountSiteUrl')}/?${query}`, { authenticated: true })
  void authTokenStore.getValidWebToken() // that token is used up: this prepares another for the next click
}

async function openAccountPage(path: string, query: Record<string, string>): Promise<void> {
  const installId = await tessaryApi.getInstallId().catch(() => '')
  openInBrowser(`${cloudAddress('webAccountSiteUrl')}${path}?${new URLSearchParams({ ...query, installId })}`)
}
