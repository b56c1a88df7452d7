import { Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from '../locales/useTranslation.ts'
import { toast } from '../toasts/toast.ts'

interface VideoPlayerProps {
  videoUrl: string
  /** The picture that is shown until the video is started. */
  thumbnail: string
  playing?: boolean
  /** Called once, however often the video is played. */
  onInitialPlay?: () => void
}

/** Plays a video from the network, as large as the box around it. */
export function VideoPlayer({ videoUrl, thumbnail, playing = true, onInitialPlay }: VideoPlayerProps) {
  const { t } = useTranslation()
  const [isStarted, setStarted] = useState(false)
  const hasPlayed = useRef(false)
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    if (!isStarted || !video.current) return
    if (playing)
      video.current.play().catch(() => {}) // errors are shown below
    else video.current.pause()
  }, [playing, isStarted])

  if (!isStarted)
    return (
      <button
        type="button"
        aria-label={t('newProfileBanner.videoButton')}
        onClick={() => setStarted(true)}
        className="group relative block size-full"
      >
        <img src={thumbnail} alt="" className="size-full object-cover" />
        <VideoPlayButton />
      </button>
    )
  return (
    // biome-ignore lint/a11y/useMediaCaption: a film brings its own captions
    <video
      ref={video}
      src={videoUrl}
      controls
      className="size-full accent-ekans"
      onPlay={() => {
        if (!hasPlayed.current) onInitialPlay?.()
        hasPlayed.current = true
      }}
      onError={() => {
        toast.error({ messageId: 'videoPlayer.failed' })
        setStarted(false)
      }}
    />
  )
}

function VideoPlayButton() {
  return (
    <span className="absolute inset-0 m-auto flex size-[74px] items-center justify-center rounded-full bg-white text-gumboot transition-transform duration-150 group-hover:scale-105">
      <Play size={28} fill="currentColor" aria-hidden />
    </span>
  )
}
