/*
 * Plays a video with chapter captions, a seek bar and a countdown, and replaces these controls
 * with next and skip buttons at the end. During playback a timer copies the element's time into
 * state, from which the caption, the bar and the ring are drawn. The playing and over flags act on
 * the element through an effect. While the bar is dragged the timer stops and the pointer sets the
 * shown time; on release the element is moved there. Callbacks receive the state of the last
 * render, with values that are just changing filled in by hand.
 */
import { Volume2, VolumeX, X } from 'lucide-react'
import { type PointerEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { percentOf } from '../../core/percentOf.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { CountdownRing } from './CountdownRing.tsx'
import { PauseGlyph, PlayGlyph } from './glyphs.tsx'
import { chapterAt, type VideoChapter } from './variants.ts'

export interface VideoPlaybackInfo {
  /** The index of the chapter. */
  currentChapter: number
  playedSeconds: number
  muted: boolean
}
type Report = (info: VideoPlaybackInfo) => void

interface ChapteredVideoPlayerProps {
  src: string
  videoLengthSeconds: number
  /**
   * Must not be empty: the caption and the countdown read an entry without checking.
   */
  chapters: readonly VideoChapter[]
  /** Shown below the controls. */
  explainerText?: ReactNode
  nextButtonText?: ReactNode
  /** The background and text that are shown after the video. */
  actionScreen?: { backgroundSrc: string; text: ReactNode }
  /** Whether to start at the end, because the video is turned off. */
  showNextButtonDefault?: boolean
  onInit?: Report
  onDestroy?: Report
  onVideoEnd?: Report
  onSeek?: Report
  onMute?: Report
  onUnmute?: Report
  onPause?: Report
  onResume?: Report
  onClickNext?: Report
  /**
   * The trigger tells the corner button, present throughout, from the skip button that appears
   * beside the next button after the end.
   */
  onSkip?: (info: VideoPlaybackInfo, trigger: 'close_control' | 'action_screen_button') => void
}

/** A video player with captions in the photographer's language, and controls to seek, pause and mute. */
export function ChapteredVideoPlayer(props: ChapteredVideoPlayerProps) {
  const { src, videoLengthSeconds: length, chapters, actionScreen, onClickNext, onSkip } = props
  const { t } = useTranslation()
  const video = useRef<HTMLVideoElement>(null)
  const [isMuted, setMuted] = useState(false)
  const [isPlaying, setPlaying] = useState(!props.showNextButtonDefault)
  const [isOver, setOver] = useState(!!props.showNextButtonDefault)
  // May be fractional. The countdown rounds it down: if the last chapter ends at 60, then 12.4
  // seconds played leaves 48.
  const [playedSeconds, setPlayedSeconds] = useState(0)
  const [currentChapter, setChapter] = useState(0)
  const [isDragging, setDragging] = useState(false)
  // Holds the values of this render. A handler that changes one of them has to pass the new value
  // itself, because setting state does not alter this object.
  const info = { currentChapter, playedSeconds, muted: isMuted }

  // Effect events let the effect below run once per mount and still report the latest position and
  // mute state when the player closes.
  const begin = useEffectEvent(() => props.onInit?.(info))
  const end = useEffectEvent(() => props.onDestroy?.(info))
  useEffect(() => {
    begin()
    return () => end()
  }, [])
  useReleasedVideo(video)
  // The element follows the flags, so the handlers change state and leave play and pause to this
  // effect.
  useEffect(() => {
    if (isPlaying && !isOver)
      video.current!.play().catch(() => setPlaying(false)) // playback was blocked, so the photographer has to start it
    else video.current!.pause()
  }, [isPlaying, isOver])

  // Updates the shown time and chapter together and leaves the element alone, so a drag can
  // preview a position.
  function show(seconds: number): void {
    setPlayedSeconds(seconds)
    setChapter(chapterAt(chapters, seconds, currentChapter))
  }
  // The video keeps playing during a drag. Without the isDragging check the timer would pull the
  // bar back to the playback position.
  useFrames(isPlaying && !isOver && !isDragging, () => show(video.current!.currentTime))

  // Reached from the element's ended event and from a seek to the end. The guard keeps a later
  // ended event from reporting the end again.
  function finish(): void {
    if (isOver) return
    // The seek bar disappears once the video is over, so an unfinished drag would get no release
    // event.
    setDragging(false)
    setOver(true)
    // Reports the full length, because the last timer reading can fall slightly short of it.
    props.onVideoEnd?.({ ...info, playedSeconds: length })
  }
  // Moves the video to a position and resumes the timer. With a length of 60, the right arrow at
  // 58 gives 63, which the bar limits to 60, so this call also finishes the video.
  function wind(seconds: number): void {
    setDragging(false)
    video.current!.currentTime = seconds
    show(seconds)
    props.onSeek?.({ ...info, playedSeconds: seconds })
    if (seconds >= length) finish() // a paused video does not send an event at its end
  }

  // Without an action screen the caption of the current chapter stays after the end. The chapter
  // text serves as a message id, and the cast bypasses the type check for it.
  const caption = isOver && actionScreen ? actionScreen.text : <Message id={chapters[currentChapter]!.text as never} />
  return (
    <div className="relative size-full bg-satansHeart text-white">
      <video ref={video} src={src} muted={isMuted} className="size-full object-cover" onEnded={finish} />
      {isOver && actionScreen && (
        <img src={actionScreen.backgroundSrc} alt="" className="absolute inset-0 size-full object-cover" />
      )}
      <div className="absolute inset-0 bg-linear-to-b from-50% from-transparent to-[87.5%] to-black/60" />
      {onSkip && (
        <button
          type="button"
          aria-label={t('sidenav.close')}
          onClick={() => onSkip(info, 'close_control')}
          className="absolute top-4 right-4 flex size-9 items-center justify-center rounded-full bg-black/50 hover:bg-black"
        >
          <X size={18} strokeWidth={1.5} />
        </button>
      )}
      <div className="absolute inset-x-8 bottom-6 flex flex-col items-center gap-4">
        <p role="status" className="max-w-[760px] text-balance text-center font-medium text-22 leading-snug">
          {caption}
        </p>
        {isOver ? (
          onClickNext && (
            <div className="flex gap-4">
              {onSkip && (
                <Button
                  variant={actionScreen ? 'secondary' : 'edit-secondary'}
                  onClick={() => onSkip(info, 'action_screen_button')}
                >
                  <Message id="chapteredVideo.skipButton" />
                </Button>
              )}
              <Button variant={actionScreen ? 'primary' : 'edit-primary'} onClick={() => onClickNext(info)}>
                {props.nextButtonText ?? <Message id="chapteredVideo.nextButton" />}
              </Button>
            </div>
          )
        ) : (
          <div className="flex w-full items-center gap-4">
            <button
              type="button"
              aria-label={t(isPlaying ? 'videoPlayer.pause' : 'videoPlayer.play')}
              onClick={() => {
                const report = isPlaying ? props.onPause : props.onResume
                report?.(info)
                setPlaying(!isPlaying)
              }}
              className="flex size-9 items-center justify-center rounded-full hover:bg-white/15"
            >
              {isPlaying ? <PauseGlyph /> : <PlayGlyph />}
            </button>
            <SeekBar
              seconds={playedSeconds}
              length={length}
              onDrag={seconds => {
                // Stops the timer until release; the element itself is not moved yet.
                setDragging(true)
                show(seconds)
              }}
              onRelease={wind}
            />
            <button
              type="button"
              aria-label={t(isMuted ? 'videoPlayer.unmute' : 'videoPlayer.mute')}
              onClick={() => {
                const report = isMuted ? props.onUnmute : props.onMute
                // The mute state is inverted here because info still holds the value from before
                // the click.
                report?.({ ...info, muted: !isMuted })
                setMuted(!isMuted)
              }}
              className="flex size-9 items-center justify-center rounded-full hover:bg-white/15"
            >
              {isMuted ? <VolumeX size={18} strokeWidth={1.5} /> : <Volume2 size={18} strokeWidth={1.5} />}
            </button>
            <CountdownRing
              secondsRemaining={chapters.at(-1)!.end - Math.floor(playedSeconds)}
              progressPercent={percentOf(playedSeconds, length)}
            />
          </div>
        )}
        {props.explainerText && <p className="text-13 italic opacity-80">{props.explainerText}</p>}
      </div>
    </div>
  )
}

/** Releases the video file when the player closes. */
function useReleasedVideo(video: React.RefObject<HTMLVideoElement | null>): void {
  useEffect(() => {
    const element = video.current!
    const { src } = element
    if (!element.getAttribute('src')) element.src = src // React mounts components twice in development
    return () => {
      // Removing the attribute alone does not unload the media; the load call after it makes the
      // element let go of the file.
      element.pause()
      element.removeAttribute('src')
      element.load()
    }
  }, [video])
}

/** Calls `look` twenty times per second, which is smooth enough for a progress bar. */
function useFrames(isRunning: boolean, look: () => void): void {
  // The callback is new on each render. As an effect event it stays current without restarting the
  // interval.
  const tick = useEffectEvent(look)
  useEffect(() => {
    if (!isRunning) return
    const timer = setInterval(() => tick(), 50)
    return () => clearInterval(timer)
  }, [isRunning])
}

interface SeekBarProps {
  seconds: number
  length: number
  onDrag: (seconds: number) => void
  onRelease: (seconds: number) => void
}
/** The bar for seeking. Arrow keys move by five seconds. */
function SeekBar({ seconds, length, onDrag, onRelease }: SeekBarProps) {
  const { t } = useTranslation()
  // Converts a pointer position to seconds and limits it to the bar. On a bar 400 pixels wide and
  // a length of 60, 100 pixels from the left gives 15; a pointer beyond the right edge gives 60.
  const at = ({ clientX, currentTarget }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    return Math.min(Math.max((clientX - left) / width, 0), 1) * length
  }
  const steps: Record<string, number> = { ArrowLeft: -5, ArrowRight: 5 }
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={t('videoPlayer.position')}
      aria-valuemin={0}
      aria-valuemax={length}
      aria-valuenow={Math.floor(seconds)}
      onKeyDown={event => {
        const step = steps[event.key]
        // Other keys keep their normal effect, so Tab still leaves the bar.
        if (!step) return
        event.preventDefault()
        // Limited at both ends: the left arrow at 3 seconds gives 0, not -2.
        onRelease(Math.min(Math.max(seconds + step, 0), length))
      }}
      onPointerDown={event => {
        // Capture keeps the drag going when the pointer leaves the bar. The move handler tests for
        // it, so mere hovering does not seek.
        event.currentTarget.setPointerCapture(event.pointerId)
        onDrag(at(event))
      }}
      onPointerMove={event => event.currentTarget.hasPointerCapture(event.pointerId) && onDrag(at(event))}
      onPointerUp={event => onRelease(at(event))}
      onPointerCancel={event => onRelease(at(event))}
      className="flex h-6 grow cursor-pointer touch-none items-center"
    >
      <span className="h-1 w-full overflow-hidden rounded-full bg-white/30">
        <span className="block h-full bg-white" style={{ width: `${percentOf(seconds, length)}%` }} />
      </span>
    </div>
  )
}
