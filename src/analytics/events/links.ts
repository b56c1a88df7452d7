import type { AnalyticsEvent } from '../../core/analytics.ts'

const SECRET_NAME = /token$/i

/** Describes a link that opened the program. Links can contain sign-in tokens, which are removed. */
export function deepLinkOpenedEvent(link: string): AnalyticsEvent {
  const named = [...(URL.parse(link)?.searchParams ?? [])]
  return {
    topic: 'deep_link_opened',
    data: {
      open_source: Object.fromEntries(named.map(([name, value]) => [name, SECRET_NAME.test(name) ? REDACTED : value])),
      open_source_raw: link.replace(/([?&#;][^=&#;]*token=)[^&#;]*/gi, `$1${REDACTED}`),
    },
  }
}
const REDACTED = '[REDACTED]'
