/*
 * Shows a strip with a link to the prototype's news and, where a support chat exists, a feedback
 * button. The outer component decides whether there is a banner at all; the inner one reports that
 * it was shown and passes its location on with each click.
 */
import { track } from '../../analytics/events/track.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useRunOnce } from '../../ui/useRunOnce.ts'
import { canSendFeedback, isPrototypeBuild, openPrototypeChangelog, sendPrototypeFeedback } from './prototype.ts'

interface PrototypeBannerProps {
  analyticsLocation: 'projects' | 'profiles'
}

/** The banner at the bottom of the home pages in a prototype. */
export const PrototypeBanner = (props: PrototypeBannerProps) => isPrototypeBuild() && <Banner {...props} />

/**
 * Separate from the check above, so that the event is not sent in ordinary builds.
 */
function Banner({ analyticsLocation: location }: PrototypeBannerProps) {
  useRunOnce(() => track('prototype_banner_shown', { location }))
  // Receives the translated link text from the message.
  const link = (text: React.ReactNode) => (
    <LinkButton onClick={() => openPrototypeChangelog(location)}>{text}</LinkButton>
  )
  return (
    <aside className="flex h-[61px] shrink-0 items-center justify-center gap-6 bg-gengar px-6 text-14 text-white">
      <p>
        <Message id="prototypes.banner.text" values={{ link }} />
      </p>
      {canSendFeedback && (
        <Button compact variant="edit-secondary" onClick={() => sendPrototypeFeedback(location)}>
          <Message id="prototypes.banner.sendFeedback" />
        </Button>
      )}
    </aside>
  )
}
