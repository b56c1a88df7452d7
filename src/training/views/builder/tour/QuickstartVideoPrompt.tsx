/*
 * Floats a film about the builder over the page, either as a full card or as a round button in the
 * corner. It is offered while images are being added; in the other activity it slides out of view
 * but stays mounted, so it comes back in the size it was left in. Opening the guide, playing,
 * shrinking and enlarging are each reported as tracking events.
 */
import { ChevronDown, Play } from 'lucide-react'
import { useState } from 'react'
import { builderFilm } from '../../../../guidance/films.ts'
import { openEditQuickstartGuide } from '../../../../guidance/guides.ts'
import { Button } from '../../../../ui/buttons/Button.tsx'
import { cn } from '../../../../ui/cn.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import { VideoPlayer } from '../../../../ui/pictures/VideoPlayer.tsx'
import { trackTrainingView } from '../../events.ts'
import type { BuilderActivity } from '../tabMemory.ts'

/** Shows a short film that explains the builder. It can be shrunk into the corner. */
export function QuickstartVideoPrompt({ activity }: { activity: BuilderActivity }) {
  const { t } = useTranslation()
  // Kept in component state alone, so a fresh mount begins with the full card.
  const [isSmall, setSmall] = useState(false)
  const isThere = activity === 'add'
  const readMore = () => {
    openEditQuickstartGuide('style_builder')
    trackTrainingView('profiles_quickstart_video_cta_clicked', {})
  }
  // The wrapper keeps its full width of 350px even around the small button, so it ignores the
  // pointer and lets clicks through to the page; the card and the button switch pointer events
  // back on for themselves. Because of that, and because of keyboard focus, hiding needs "inert"
  // as well as the move and the fade.
  return (
    <div
      data-testid="quickstart-video-prompt"
      inert={!isThere}
      className={cn(
        'pointer-events-none absolute right-[320px] bottom-4 z-10 w-[350px] transition-all duration-300 md:right-[360px]',
        !isThere && 'translate-y-[400px] opacity-0',
      )}
    >
      {isSmall ? (
        <button
          type="button"
          aria-label={t('prompts.profiles.quickstart.button')}
          onClick={() => {
            // Enlarging mounts a new player, since the card is not rendered while small.
            setSmall(false)
            trackTrainingView('profiles_quickstart_video_maximised', {})
          }}
          className="pointer-events-auto ml-auto flex size-[74px] animate-fade-in items-center justify-center rounded-full bg-tui text-white shadow-quickstart hover:bg-takahe"
        >
          <Play size={26} fill="currentColor" aria-hidden />
        </button>
      ) : (
        <div className="pointer-events-auto relative animate-fade-in overflow-hidden rounded-md bg-white shadow-quickstart dark:bg-kahu">
          <div className="aspect-video">
            <VideoPlayer
              {...builderFilm}
              onInitialPlay={() => trackTrainingView('profiles_quickstart_video_cta_clicked', {})}
            />
          </div>
          <button
            type="button"
            aria-label={t('sidenav.close')}
            onClick={() => {
              // Shrinking removes the card together with its player, so the film does not play on
              // behind the small button.
              setSmall(true)
              trackTrainingView('profiles_quickstart_video_minimised', {})
            }}
            className="absolute top-2 right-2 flex size-6 items-center justify-center rounded-full bg-tui text-white"
          >
            <ChevronDown size={16} aria-hidden />
          </button>
          <div className="flex flex-col gap-3 p-4 pr-10 text-13 leading-4">
            <h3 className="font-semibold">
              <Message id="prompts.profiles.quickstart.intro" />
            </h3>
          </div>
          <div className="px-4 pb-4">
            <Button variant="secondary" disablePadding className="h-9 w-full" onClick={readMore}>
              <Message id="prompts.profiles.quickstart.button" />
            </Button>
          </div>
        </div>
      )}
    </div>
  )
}
