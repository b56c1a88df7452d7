/*
 * Draws the banner for an empty list of personal presets, with a short film beside the text. The
 * main button starts the creation of a preset, and a second link starts it by hand where that is
 * offered. Each click is also tracked, as is the first play of the film. Whether the list is
 * really empty is for the caller to decide.
 */
import { track } from '../../../analytics/events/track.ts'
import { ownPresetFilm } from '../../../guidance/films.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { VideoPlayer } from '../../../ui/pictures/VideoPlayer.tsx'
import { automaticCreationMinImages } from '../../remembered.ts'
import { startStyleCreation, useManualTrainingPlaces } from '../../training.ts'
import introduction from '../create-your-style-banner-big-video-image.svg'

/** Invites photographers without a preset of their own to make one. */
export function EmptyPersonalStylesBanner() {
  // One flag out of several places where training by hand may be offered; this one decides about
  // the link alone, and the main button is shown either way.
  const { createProfileBanner: isManualOffered } = useManualTrainingPlaces()
  return (
    <section className="flex items-center gap-10 overflow-hidden rounded-3 bg-tui text-arcticFox dark:bg-kahu">
      <div className="flex min-w-0 flex-1 flex-col items-start gap-5 p-10">
        <h2 className="font-light text-26 leading-tight">
          <Message id="profilesGrid.emptyPersonalStyles.header" />
        </h2>
        <p className="text-14 leading-6">
          <Message
            id="profilesGrid.emptyPersonalStyles.description"
            values={{ minImages: automaticCreationMinImages.get() }}
          />
        </p>
        <div className="flex flex-wrap items-center gap-5">
          <Button
            variant="primary-dark-bg"
            className="w-[300px]"
            onClick={() => {
              // Starts without forceManual, which leaves the kind of creation to
              // startStyleCreation. The trigger names the place of the click and is separate from
              // the tracked event.
              startStyleCreation({ trigger: 'empty_personal_styles_list' })
              track('style_grid_new_profile_banner_create_clicked', {})
            }}
          >
            <Message id="profilesGrid.emptyPersonalStyles.cta" />
          </Button>
          {isManualOffered && (
            <LinkButton
              onClick={() => {
                // forceManual makes this start differ from that of the main button, and the
                // trigger tells the two apart.
                startStyleCreation({ trigger: 'profile_banner_manual_cta_clicked', forceManual: true })
                track('new_profile_banner_create_manually_clicked', { variant: 'default' })
              }}
            >
              <Message id="newProfileBanner.createManually" />
            </LinkButton>
          )}
        </div>
      </div>
      <div className="aspect-video min-w-0 flex-1 self-stretch">
        <VideoPlayer
          videoUrl={ownPresetFilm}
          thumbnail={introduction}
          onInitialPlay={() => track('style_grid_new_profile_banner_video_clicked', {})}
        />
      </div>
    </section>
  )
}
