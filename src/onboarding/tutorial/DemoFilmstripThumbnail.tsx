/*
 * Draws one entry of the demo's filmstrip, with borders that join the photographs of a scene into
 * a block, and scrolls itself to the middle of the list when selected. The parent works out the
 * scene flags and keeps the objects of unrated images, which is what lets memoisation skip them.
 */
import { memo, useLayoutEffect, useRef } from 'react'
import { cn } from '../../ui/cn.ts'
import { usePrefersReducedMotion } from '../../ui/usePrefersReducedMotion.ts'
import { DemoPicture } from './DemoPicture.tsx'
import type { DemoImage } from './photographs.ts'

interface DemoFilmstripThumbnailProps {
  image: DemoImage
  selected: boolean
  firstOfScene: boolean
  lastOfScene: boolean
  /** Whether the selected photograph belongs to the same scene. */
  inSelectedScene: boolean
}

/** Memoised, so that only thumbnails that have changed are drawn again. */
export const DemoFilmstripThumbnail = memo(function DemoFilmstripThumbnail(props: DemoFilmstripThumbnailProps) {
  const { image, selected, firstOfScene, lastOfScene, inSelectedScene } = props
  const { id, sceneId, orientation } = image
  const element = useRef<HTMLDivElement>(null)
  const isStill = usePrefersReducedMotion()
  const isInScene = sceneId !== undefined
  // Two photographs without a scene have equal, undefined ids, so inSelectedScene is true for them
  // and must be combined with isInScene.
  const isOfSelectedScene = isInScene && inSelectedScene
  useLayoutEffect(() => {
    // A move to another scene lands on its first photograph and glides there. Other selections
    // jump, as does everything under reduced motion.
    const behavior = firstOfScene && !isStill ? 'smooth' : 'instant'
    if (selected) scrollToMiddle(element.current!, behavior)
  }, [selected, firstOfScene, isStill])
  return (
    <div
      ref={element}
      role="option"
      tabIndex={-1}
      aria-selected={selected}
      aria-label={isInScene ? `${id} (${isOfSelectedScene ? 'in current scene' : 'scene'} ${sceneId})` : id}
      className={cn(
        'relative h-[18.5%] shrink-0 bg-gumboot p-1',
        isInScene
          ? ['border-x', firstOfScene && 'border-t', lastOfScene && 'mb-[10px] border-b']
          : 'border-plagueis border-b-2',
        isInScene && (isOfSelectedScene ? 'border-satansHeart' : 'border-cinderBlock/60'),
      )}
    >
      <DemoPicture
        image={image}
        height={110}
        className={cn('size-full', orientation === 'landscape' ? 'object-cover' : 'object-contain')}
      />
      {selected && <span className="absolute inset-0 border-2 border-arcticFox" />}
    </div>
  )
})

/** Scrolls only the list, not the page. */
function scrollToMiddle(element: HTMLElement, behavior: ScrollBehavior): void {
  // offsetTop counts from the list because the list is positioned. With a list 500 high and a
  // thumbnail 90 high at 600, the target is 600 - (500 - 90) / 2 = 395.
  const list = element.parentElement!
  list.scrollTo({ top: element.offsetTop - (list.clientHeight - element.clientHeight) / 2, behavior })
}
