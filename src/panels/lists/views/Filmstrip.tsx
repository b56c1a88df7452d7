import { memo, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { selectShootHighlightSets } from '../../../assessments/select/highlights.ts'
import { selectActiveImageIndex, selectDisplayedImages, selectDisplayedOrder } from '../../../filters/select.ts'
import { selectSelectedPositions } from '../../../filters/selection.ts'
import { lastNavigationTrigger } from '../../../images/navigation.ts'
import { selectActiveImage, selectSceneGroups } from '../../../images/select.ts'
import {
  selectFilmstripPosition,
  selectFilmstripVisibility,
  selectLoupeAssessmentDisplayMode,
  selectLoupeThumbnailSize,
  selectShowFilenamesOnThumbnails,
  selectShowRatingsOnThumbnails,
} from '../../../preferences/select.ts'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { lookAtStrip } from '../../../viewer/lookAhead.ts'
import { useScrollToIndexEvent } from '../../../viewer/navigation.ts'
import { imageUpdates } from '../../../viewer/workflows/engineFindings.ts'
import {
  type FilmstripLook,
  filmstripItemSize,
  filmstripOffsets,
  finElementLength,
  indexAtOffset,
  scrollTarget,
} from '../model/filmstrip.ts'
import { FilmstripItem } from './FilmstripItem.tsx'

const OVERSCAN = 5
const SCROLL_BAR = 10

/** The thumbnails beside or below the large picture, as the photographer has set them. */
export function Filmstrip() {
  const look = useLook()
  if (useSelector(selectFilmstripVisibility) === 'hidden') return null
  return <Strip key={String(look.onBottom)} look={look} />
}

function useLook(): FilmstripLook {
  const onBottom = useSelector(selectFilmstripPosition) === 'bottom'
  const thumbnailSize = useSelector(selectLoupeThumbnailSize)
  const assessmentDisplayMode = useSelector(selectLoupeAssessmentDisplayMode)
  const showFilenames = useSelector(selectShowFilenamesOnThumbnails)
  const showRatings = useSelector(selectShowRatingsOnThumbnails)
  return useMemo(
    () => ({ onBottom, thumbnailSize, assessmentDisplayMode, showFilenames, showRatings }),
    [onBottom, thumbnailSize, assessmentDisplayMode, showFilenames, showRatings],
  )
}

/** Only what is in view exists, and its pictures are asked for first. */
const Strip = memo(function Strip({ look }: { look: FilmstripLook }) {
  const { onBottom } = look
  const { t } = useTranslation()
  const images = useSelector(selectDisplayedImages)
  const activeIndex = useSelector(selectActiveImageIndex)
  const selected = useSelector(selectSelectedPositions)
  const activeScene = useSelector(selectActiveImage)?.sceneId
  const highlights = useSelector(selectShootHighlightSets)
  const item = useMemo(() => filmstripItemSize(look), [look])
  const itemLength = onBottom ? item.width : item.height
  const offsets = useOffsets(itemLength)
  const list = useRef<HTMLDivElement>(null)
  const [view, setView] = useState({ start: 0, length: 0 })

  useLayoutEffect(() => {
    const element = list.current!
    const read = () =>
      setView(
        onBottom
          ? { start: element.scrollLeft, length: element.clientWidth }
          : { start: element.scrollTop, length: element.clientHeight },
      )
    read() // the observer tells only after a first painting
    const observer = new ResizeObserver(read)
    observer.observe(element)
    const scrolled = () => {
      read()
      imageUpdates.markFastNavigation(250)
    }
    const turned = ({ deltaY }: WheelEvent) => element.scrollBy({ left: deltaY })
    element.addEventListener('scroll', scrolled, { passive: true })
    if (onBottom) element.addEventListener('wheel', turned, { passive: true })
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', scrolled)
      element.removeEventListener('wheel', turned)
    }
  }, [onBottom])

  // Before it is painted: what the photographer looks at never scrolls away. What the mouse holds stays under it.
  useLayoutEffect(() => {
    if (activeIndex === null || !view.length) return
    const seenFrom = onBottom ? list.current!.scrollLeft : list.current!.scrollTop
    const isSeen = offsets[activeIndex]! < seenFrom + view.length && offsets[activeIndex + 1]! > seenFrom
    if (isSeen && lastNavigationTrigger() === 'click') return
    const start = scrollTarget(offsets, activeIndex, itemLength, view.length)
    list.current!.scrollTo(onBottom ? { left: start } : { top: start })
    setView(now => (now.start === start ? now : { ...now, start }))
  }, [activeIndex, offsets, itemLength, onBottom, view.length])

  useScrollToIndexEvent(index => {
    const start = offsets[index]! - (view.length - itemLength) / 2
    list.current!.scrollTo(onBottom ? { left: start } : { top: start })
  })

  const first = Math.max(0, indexAtOffset(offsets, view.start) - OVERSCAN)
  const last = Math.min(images.length, indexAtOffset(offsets, view.start + view.length) + 1 + OVERSCAN)
  useEffect(() => lookAtStrip({ first, last }), [first, last])

  const length = offsets[images.length]! + finElementLength
  return (
    <div
      ref={list}
      data-filmstrip=""
      role="listbox"
      aria-label={t('filmstrip.ariaLabel')}
      aria-multiselectable
      tabIndex={0} // screen readers then leave the keys to the photographs
      dir={onBottom ? 'ltr' : 'rtl'} // the scroll bar stands at the window's edge, away from the picture
      className={cn(
        'filmstrip-list group/strip show-scrollbar-on-hover shrink-0 outline-none',
        onBottom ? 'w-full overflow-x-auto overflow-y-hidden' : 'h-full overflow-y-auto overflow-x-hidden',
      )}
      style={onBottom ? { height: item.height + SCROLL_BAR } : { width: item.width + SCROLL_BAR }}
    >
      <div
        dir="ltr"
        className="relative"
        style={onBottom ? { width: length, height: item.height } : { height: length }}
      >
        {Array.from({ length: Math.max(0, last - first) }, (_, at) => {
          const index = first + at
          const image = images.at(index)!
          return (
            <FilmstripItem
              key={image.id}
              image={image}
              index={index}
              count={images.length}
              look={look}
              size={item}
              highlights={highlights}
              isActive={index === activeIndex}
              isSelected={selected.includes(index)}
              isInActiveScene={image.sceneId !== undefined && image.sceneId === activeScene}
              offset={offsets[index]!}
            />
          )
        })}
      </div>
    </div>
  )
})

/** Computed anew only when the order or a scene changes, not at a rating. */
function useOffsets(itemLength: number): Float64Array {
  const order = useSelector(selectDisplayedOrder)
  const scenes = useSelector(selectSceneGroups)
  return useMemo(
    () => filmstripOffsets(order.places.length, itemLength, index => scenes.of[order.places[index]!]),
    [order, scenes, itemLength],
  )
}
