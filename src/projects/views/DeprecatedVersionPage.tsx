import { openDownloadPage } from '../../clients/signIn/accountPages.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import photoshoot from '../../ui/pictures/castle.svg'
import { useRunOnce } from '../../ui/useRunOnce.ts'

/** The maker no longer supports this version: the only way on is the next one. */
export function DeprecatedVersionPage() {
  useRunOnce(() => trackAnalyticsEvent({ topic: 'deprecation_screen_shown' }))
  const update = () => {
    trackAnalyticsEvent({ topic: 'deprecation_screen_update_chosen' })
    openDownloadPage()
  }
  return (
    <main className="flex h-full flex-col items-center justify-center gap-6 overflow-y-auto p-8 text-center">
      <h1 className="font-light text-38">
        <Message id="upgrade.deprecatedVersion.title" />
      </h1>
      <p className="max-w-[650px] font-medium text-14 leading-5">
        <Message id="upgrade.deprecatedVersion.description" />
      </p>
      <Button onClick={update}>
        <Message id="upgrade.deprecatedVersion.button" />
      </Button>
      <img src={photoshoot} alt="" className="pointer-events-none mt-6 max-h-[50vh] w-[550px]" />
    </main>
  )
}
