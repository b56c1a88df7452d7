/*
 * Renders a message page whose single action opens the download page, and reports to analytics
 * both that it was shown and that the update was chosen.
 */
import { openDownloadPage } from '../../clients/signIn/accountPages.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { MessagePage } from '../../ui/layout/MessagePage.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useRunOnce } from '../../ui/useRunOnce.ts'
import photoshoot from './photoshoot.svg'

/** Shown when this version is no longer supported: the photographer can only update. */
export function DeprecatedVersionPage() {
  // A direct call in the body would be repeated with each render.
  useRunOnce(() => trackAnalyticsEvent({ topic: 'deprecation_screen_shown' }))
  const update = () => {
    trackAnalyticsEvent({ topic: 'deprecation_screen_update_chosen' })
    openDownloadPage()
  }
  // The picture is decoration, so its empty `alt` makes screen readers skip it.
  return (
    <MessagePage
      title={<Message id="upgrade.deprecatedVersion.title" />}
      description={<Message id="upgrade.deprecatedVersion.description" />}
      action={<Message id="upgrade.deprecatedVersion.button" />}
      onAction={update}
      picture={<img src={photoshoot} alt="" className="pointer-events-none max-h-[50vh] w-[550px]" />}
    />
  )
}
