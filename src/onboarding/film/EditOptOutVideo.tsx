/*
 * Plays a two-part video in a modal and reports what the viewer does with it. The modal component
 * picks a variant from two selectors and hides itself once neither holds; the inner component runs
 * the pitch as step 0 and, after Next, the closing video as step 1. Both players share one set of
 * callbacks, which send analytics events and, where the viewer is finished, dispatch the concluded
 * action. The `isAnswered` ref and the close reason from the context decide what a player's
 * teardown reports, so they must be set before a player goes away.
 */
import { useContext, useEffect, useRef, useState } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import { isFeatureEnabled } from '../../clients/flags/flags.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { profilesActions } from '../../styles/profilesState.ts'
import {
  selectShouldShowExperiencedUserEditOptOutVideo,
  selectShouldShowNewUserEditOptOutVideo,
} from '../../styles/select.ts'
import { apcController } from '../../training/automatic/controller.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ModalCloseReasonContext } from '../../ui/modal/ModalHost.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { ChapteredVideoPlayer, type VideoPlaybackInfo } from './ChapteredVideoPlayer.tsx'
import externalDisk from './external-disk.svg'
import {
  closingVideo,
  type EditOptOutVideoVariant,
  experiencedUserEditOptOutVideo,
  newUserEditOptOutVideo,
} from './variants.ts'

/** Plays the video that is due, and closes when there is none. */
export default function EditOptOutVideoModal() {
  const isForNewUser = useSelector(selectShouldShowNewUserEditOptOutVideo)
  const isForExperiencedUser = useSelector(selectShouldShowExperiencedUserEditOptOutVideo)
  // The state keeps the variant of the first render. Without it, a new user's video would turn
  // into the other one as soon as the new-user selector became false, while the modal is still on
  // screen.
  const [variant] = useState(isForNewUser ? newUserEditOptOutVideo : experiencedUserEditOptOutVideo)
  const hideModal = useHideModal()
  const isDue = isForNewUser || isForExperiencedUser
  useEffect(() => {
    if (!isDue) hideModal()
  }, [isDue, hideModal])
  return <EditOptOutVideo variant={variant} />
}

/** Explains personal AI presets. "Next" starts the training, and a second video explains what happens next. */
function EditOptOutVideo({ variant }: { variant: EditOptOutVideoVariant }) {
  const { getState } = useStore<RootState>()
  const dispatch = useDispatch()
  const closeReason = useContext(ModalCloseReasonContext)
  // Read once, so a flag that changes during playback cannot switch the course halfway, for
  // example between reporting the start and handling Next.
  const [isSuppressed] = useState(() => isFeatureEnabled('suppressEditOptOutVideoFootage'))
  const [step, setStep] = useState<0 | 1>(0)
  /** Whether the photographer has answered, so that closing is not reported as leaving the video. */
  const isAnswered = useRef(false)
  // The ref is set before the dispatch, so a teardown that follows from the state change already
  // finds the answer recorded.
  const conclude = () => {
    isAnswered.current = true
    dispatch(profilesActions.editOptOutVideoConcluded())
  }
  // Reads the project from the store when the event happens, so this component needs no
  // subscription to it. Without an active project the id is an empty string, and `trigger` is left
  // out of the data when there is none.
  const tell = (suffix: string, info: VideoPlaybackInfo, trigger?: string) =>
    trackAnalyticsEvent({
      topic: `${variant.topicPrefix}_${suffix}`,
      data: {
        video_chapter: info.currentChapter,
        video_played_seconds: info.playedSeconds,
        video_muted: info.muted,
        project_id: selectActiveProjectId(getState()) ?? '',
        step,
        ...(trigger && { trigger }),
      },
    })
  const telling = (suffix: string) => (info: VideoPlaybackInfo) => tell(suffix, info)
  const common = {
    explainerText: <Message id={variant.explainerText} />,
    onMute: telling('mute'),
    onUnmute: telling('unmute'),
    onPause: telling('paused'),
    onResume: telling('resumed'),
    onSeek: telling('seeked'),
    onSkip(info: VideoPlaybackInfo, trigger: 'close_control' | 'action_screen_button') {
      tell(trigger === 'close_control' ? 'closed' : 'skipped', info, trigger)
      conclude()
    },
    // Runs when a player goes away and tells the cases apart in order. A close reason is consumed
    // first, so that it cannot be counted again for a later player, and is sent as the trigger of
    // `closed`. Next, skipping and the end of the closing video have set `isAnswered`, so they add
    // nothing here. What remains is reported as `abandoned`.
    onDestroy(info: VideoPlaybackInfo) {
      const reason = closeReason.current
      closeReason.current = null
      if (reason) return tell('closed', info, reason)
      if (isAnswered.current) return
      if (step === 1) conclude() // otherwise the video would open again
      tell('abandoned', info)
    },
  }
  if (step === 1)
    return (
      <ChapteredVideoPlayer
        key="closing"
        {...common}
        src={closingVideo.src}
        videoLengthSeconds={closingVideo.lengthSeconds}
        chapters={closingVideo.chapters}
        onInit={info => {
          // Next set the flag to keep the pitch player's teardown quiet. It starts afresh here, so
          // that leaving the closing video is noticed too.
          isAnswered.current = false
          tell('started', info)
        }}
        onVideoEnd={info => {
          tell('end_reached', info)
          conclude()
        }}
      />
    )
  return (
    <ChapteredVideoPlayer
      key="pitch"
      {...common}
      src={variant.pitchSrc}
      videoLengthSeconds={variant.pitchLengthSeconds}
      chapters={variant.pitchChapters}
      showNextButtonDefault={isSuppressed}
      nextButtonText={<Message id={variant.nextButtonText} />}
      actionScreen={{ backgroundSrc: externalDisk, text: <Message id={variant.actionScreenText} /> }}
      onInit={info => isSuppressed || tell('started', info)}
      onVideoEnd={info => {
        tell('end_reached', info)
        dispatch(profilesActions.setHasSeenAscOnboardingVideo(true))
      }}
      onClickNext={info => {
        // Must precede `setStep`: the changed key replaces the pitch player, and its teardown
        // would otherwise report `abandoned`.
        isAnswered.current = true
        apcController.startApc({ openPill: true })
        tell('next_clicked', info)
        // With the footage suppressed there is no second video, so Next concludes at once.
        if (isSuppressed) conclude()
        else setStep(1)
      }}
    />
  )
}
