/*
 * Tags the address for tracking, reports the visit to analytics and then opens the page.
 */
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { authTokenStore } from './tokens.ts'

/** Opens one of the company's web pages in the system's browser, signed in when `authenticated`. */
export function openInBrowser(address: string, { authenticated = false } = {}, source?: string): void {
  const id = crypto.randomUUID()
  const url = new URL(address)
  url.searchParams.append('utm_source', 'tessary_app')
  url.searchParams.append('utm_content', id)
  // Taking the web token empties the store, so a second call right after this one opens its page
  // without a token.
  const webToken = authenticated && authTokenStore.takeWebToken()
  if (webToken) url.searchParams.append('tessary_token', webToken)
  trackAnalyticsEvent({
    topic: 'open_in_browser',
    data: {
      domain: url.hostname,
      path: url.pathname,
      path_array: url.pathname.split('/').filter(Boolean),
      open_id: id,
      ...(source && { source }),
    },
  })
  window.open(url)
}
