import { trackAnalyticsEvent } from '../../core/analytics.ts'

const KEY = 'deprecated-app-version'

/** Notes that the cloud no longer accepts this version. This holds until the window closes. */
export function markVersionDeprecated(): void {
  const version = tessaryApi.app.version ?? ''
  if (sessionStorage.getItem(KEY) === version) return
  sessionStorage.setItem(KEY, version)
  trackAnalyticsEvent({ topic: 'app_is_deprecated' })
}

export function isVersionMarkedDeprecated(): boolean {
  const marked = sessionStorage.getItem(KEY)
  if (marked === null) return false
  if (marked === tessaryApi.app.version) return true
  sessionStorage.removeItem(KEY) // the note was about the version before the update
  return false
}
