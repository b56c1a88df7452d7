import type { AnalyticsEvent } from '../../core/analytics.ts'
import type { InstalledPhotoApp } from '../../shell/channels.ts'
import { INSTALLED_PHOTO_APP_ANALYTICS_IDS } from '../values.ts'

/** Lists which editing and culling programs are installed on this machine, with their versions. */
export function installedAppsEvent(found: readonly InstalledPhotoApp[]): AnalyticsEvent {
  const versions = new Map(found.map(({ id, version }) => [id, version]))
  const known = Object.entries(INSTALLED_PHOTO_APP_ANALYTICS_IDS)
  return {
    topic: 'installed_apps',
    data: {
      ...Object.fromEntries(known.map(([id, name]) => [name, versions.has(id)])),
      ...Object.fromEntries(
        known.filter(([id]) => versions.has(id)).map(([id, name]) => [`${name}_version`, versions.get(id)]),
      ),
    },
  }
}
