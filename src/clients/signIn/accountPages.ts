import { cloudAddress } from '../cloud/address.ts'
import { openInBrowser } from './openInBrowser.ts'
import { authTokenStore } from './tokens.ts'

/** Where the photographer signs in, or confirms the account after signing out (`authCheck`). */
export const openSignInPage = ({ authCheck = false } = {}) =>
  openAccountPage('/tessary/auth', authCheck ? { authCheck: 'true' } : {})
export const openCreateAccountPage = () => openAccountPage('/trial/tessary', { backPath: '/tessary/auth' })
export const openDownloadPage = () => openInBrowser(`${cloudAddress('webAccountSiteUrl')}/tessary/download`)

export const openTermsPage = () => openInBrowser(`${cloudAddress('webAccountSiteUrl')}/terms`)

/** Signed in there too. */
export async function openMyAccount(accountId = ''): Promise<void> {
  await authTokenStore.getValidWebToken()
  const query = new URLSearchParams({ accountID: accountId })
  openInBrowser(`${cloudAddress('webAccountSiteUrl')}/?${query}`, { authenticated: true })
  void authTokenStore.getValidWebToken() // that one is used up: the next click finds another
}

async function openAccountPage(path: string, query: Record<string, string>): Promise<void> {
  const installId = await tessaryApi.getInstallId().catch(() => '')
  openInBrowser(`${cloudAddress('webAccountSiteUrl')}${path}?${new URLSearchParams({ ...query, installId })}`)
}
