/*
 * Shows the quickstart film with a close button and a button that opens the quickstart guide. The
 * card holds no visibility state of its own: both buttons call `onClose`, and the parent has to
 * take the card away. Each button tracks its own event, so closing the card and following the
 * guide can be told apart.
 */
import { X } from 'lucide-react'
import { trackInProject } from '../../analytics/events/track.ts'
import { quickstartFilm } from '../../guidance/films.ts'
import { openTessaryQuickstartGuide } from '../../guidance/guides.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { VideoPlayer } from '../../ui/pictures/VideoPlayer.tsx'
import { LightThemeRoot } from '../../ui/ThemeRoot.tsx'

/** Offers a video after the checklist is complete. */
export function ChecklistVideoCard({ onClose }: { onClose: () => void }) {
  // The text on the card goes through `Message`. The close button shows just an icon, so it needs
  // a translated string for its `aria-label`.
  const { t } = useTranslation()
  return (
    <LightThemeRoot>
      <section
        data-testid="quickstart-video-prompt"
        className="relative w-[350px] overflow-hidden rounded-md bg-white shadow-modal"
      >
        <div className="aspect-video bg-satansHeart">
          <VideoPlayer {...quickstartFilm} />
        </div>
        <button
          type="button"
          data-testid="quickstart-video-prompt-close"
          aria-label={t('sidenav.close')}
          onClick={() => {
            // The method names this button as the way the card was closed. The button below also
            // closes the card but does not send this event.
            onClose()
            trackInProject('onboarding_checklist_video_closed', { method: 'close_button' })
          }}
          className="absolute top-2 right-2 flex size-7 items-center justify-center rounded-full bg-black/60 text-white hover:bg-black"
        >
          <X size={16} strokeWidth={1.5} />
        </button>
        <div className="p-4">
          <h2 className="font-bold text-16">
            <Message id="onboardingChecklist.video.title" />
          </h2>
          <p className="mt-1 mb-4 text-13">
            <Message id="onboardingChecklist.video.subtitle" />
          </p>
          <Button
            className="w-full"
            onClick={() => {
              // The card is closed here too, so it does not stay over the photographs after the
              // guide has been requested.
              onClose()
              trackInProject('onboarding_checklist_video_cta_clicked', {})
              openTessaryQuickstartGuide('onboarding-checklist-video-cta')
            }}
          >
            <Message id="onboardingChecklist.video.cta" />
          </Button>
        </div>
      </section>
    </LightThemeRoot>
  )
}
