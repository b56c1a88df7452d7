/*
 * Lets a newcomer practise moving between photographs and rating them with the keyboard. A key
 * press on the window becomes a command, which either changes the selected image in local state or
 * selects another one. The parent learns of successful actions through callbacks, and the
 * filmstrip, large picture and metadata bar are drawn from the same state.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { track } from '../../analytics/events/track.ts'
import { isEditableElement } from '../../ui/keys/textFields.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { StatusToast } from '../../ui/toasts/StatusToast.tsx'
import { toast } from '../../ui/toasts/toast.ts'
import { cullingDemoRatingToast } from './cullingDemoRatingToast.tsx'
import { DemoFilmstripThumbnail } from './DemoFilmstripThumbnail.tsx'
import { DemoImageMetadataBar } from './DemoImageMetadataBar.tsx'
import { DemoPicture } from './DemoPicture.tsx'
import { demoPictures } from './demoPictures.ts'
import { type DemoRating, demoCommandOf, demoMove } from './keys.ts'
import type { DemoImage } from './photographs.ts'

/** The id of the demo's message about ratings. Hints use ids based on it. */
export const CULLING_DEMO_TOAST_ID = 'CULLING_DEMO_TOAST_ID'

interface CullingDemoProps {
  images: readonly DemoImage[]
  initialSelected: string
  /**
   * Called after the selection has changed, so a press at the end of the list doesn't count.
   */
  onNavigatePhoto?: () => void
  onNavigateScene?: () => void
  /** Whether photographs can be rated. */
  enableMetaData?: boolean
  /**
   * Called when a rating, colour or tag is given, but not when one is removed.
   */
  onMetaDataChanged?: () => void
}

/** A small viewer that reacts to the real shortcuts. It uses its own photographs and saves nothing. */
export function CullingDemo(props: CullingDemoProps) {
  const { enableMetaData } = props
  const { t } = useTranslation()
  // The prop is just the starting value: ratings live in this copy, and a later change of the prop
  // has no effect.
  const [images, setImages] = useState(props.images)
  const [selectedId, setSelectedId] = useState(props.initialSelected)
  // Looked up by id because rating replaces the image object. An unknown id falls back to the
  // first image, so the list must not be empty.
  const selected = images.find(({ id }) => id === selectedId) ?? images[0]!

  function rate(change: DemoRating): void {
    setImages(images.map(image => (image === selected ? { ...image, ...change } : image)))
    // Finds the value being set. The test is against undefined because a tag of false is a real
    // value, meaning rejected. For example, { rating: 3 } gives ['rating', 3], while { rating:
    // undefined } gives nothing and counts as a removal.
    const given = (Object.entries(change) as [keyof DemoRating, string | number | boolean | undefined][]).find(
      ([, value]) => value !== undefined,
    )
    if (!given) {
      toast.clearToast(CULLING_DEMO_TOAST_ID)
      return
    }
    const [ratingType, ratingValue] = given
    props.onMetaDataChanged?.()
    toast.custom(
      <StatusToast>
        <span>{cullingDemoRatingToast(change)}</span>
      </StatusToast>,
      { id: CULLING_DEMO_TOAST_ID },
    )
    track('onboarding_culling_tutorial_action', { action: 'rated_image', ratingType, ratingValue })
  }

  const load = useEffectEvent(() => demoPictures.load(images, selected))
  // Runs on mount and not after each rating, although rating creates a new images array.
  useEffect(() => load(), [])

  const press = useEffectEvent((event: KeyboardEvent) => {
    const command = isEditableElement(event.target) ? undefined : demoCommandOf(event)
    if (!command) return
    // A held key repeats, which is useful for moving but would give the same rating again and
    // again.
    if ('rate' in command) return enableMetaData && !event.repeat ? rate(command.rate) : undefined
    event.preventDefault() // otherwise the arrow key would scroll the page
    const next = demoMove(images, selected, command)
    // demoMove returns the very same object when there is nowhere to go, so comparing identity is
    // enough.
    if (next === selected) return
    setSelectedId(next.id)
    if (command.move === 'photo') props.onNavigatePhoto?.()
    else props.onNavigateScene?.()
    track('onboarding_culling_tutorial_action', { action: `navigated_to_${command.direction}_${command.move}` })
  })
  // The listener is added once. The effect event it calls still sees the images and selection of
  // the latest render.
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event)
    addEventListener('keydown', listener)
    return () => removeEventListener('keydown', listener)
  }, [])

  // A missing neighbour at either end of the list counts as another scene, unless the image itself
  // has no scene.
  const isOther = (image: DemoImage | undefined, sceneId: number | undefined) => image?.sceneId !== sceneId
  return (
    <div className="flex aspect-[1.547] w-[60vw] min-w-[580px] max-w-[min(820px,80vh)] shrink overflow-hidden rounded-md border-4 border-plagueis bg-plagueis">
      <div
        role="listbox"
        aria-label={t('filmstrip.ariaLabel')}
        className="relative flex h-full w-[16.5%] shrink-0 flex-col overflow-hidden"
      >
        {images.map((image, index) => (
          <DemoFilmstripThumbnail
            key={image.id}
            image={image}
            selected={image === selected}
            firstOfScene={isOther(images[index - 1], image.sceneId)}
            lastOfScene={isOther(images[index + 1], image.sceneId)}
            inSelectedScene={image.sceneId === selected.sceneId}
          />
        ))}
      </div>
      <div className="flex min-w-0 grow flex-col">
        <div className="relative min-h-0 grow">
          <DemoPicture image={selected} className="absolute inset-0 size-full object-contain p-2" />
        </div>
        {enableMetaData && <DemoImageMetadataBar image={selected} />}
      </div>
    </div>
  )
}
