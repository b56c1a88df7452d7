import { memo, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import type { RecordList } from '../../core/records.ts'
import { selectActiveImageIndex, selectDisplayedImages, selectDisplayedOrder } from '../../filters/select.ts'
import { imageUpdates } from '../../viewer/engineFindings.ts'
import type { Asset } from '../../viewer/model/image.ts'
import { showImage } from '../../viewer/moves.ts'
import { thumbnails } from '../../viewer/pictures/stage.ts'
import { selectSceneGroups } from '../../viewer/select.ts'
import {
  filmstripItemSize,
  filmstripOffsets,
  finElementLength,
  indexAtOffset,
  scrollTarget,
} from '../model/filmstrip.ts'
import { FilmstripItem } from './FilmstripItem.tsx'

const item = filmstripItemSize({
  onBottom: false,
  thumbnailSize: 'medium',
  assessmentDisplayMode: 'hidden',
  showFilenames: false,
  showRatings: true,
})
const OVERSCAN = 5

/** The thumbnails beside the large picture. Only what is in view exists, and its pictures are asked for first. */
export const Filmstrip = memo(function Filmstrip() {
  const images = useSelector(selectDisplayedImages)
  const activeIndex = useSelector(selectActiveImageIndex)
  const offsets = useOffsets()
  const list = useRef<HTMLDivElement>(null)
  const [view, setView] = useState({ start: 0, length: 0 })

  useLayoutEffect(() => {
    const element = list.current!
    const read = () => setView({ start: element.scrollTop, length: element.clientHeight })
    const observer = new ResizeObserver(read)
    observer.observe(element)
    const scrolled = () => {
      read()
      imageUpdates.markFastNavigation(250)
    }
    element.addEventListener('scroll', scrolled, { passive: true })
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', scrolled)
    }
  }, [])

  // Before it is painted: what the photographer looks at never scrolls away.
  useLayoutEffect(() => {
    if (activeIndex === null || !view.length) return
    const start = scrollTarget(offsets, activeIndex, item.height, view.length)
    list.current!.scrollTop = start
    setView(now => (now.start === start ? now : { ...now, start }))
  }, [activeIndex, offsets, view.length])

  const first = Math.max(0, indexAtOffset(offsets, view.start) - OVERSCAN)
  const last = Math.min(images.length, indexAtOffset(offsets, view.start + view.length) + 1 + OVERSCAN)
  useWantedThumbnails(images, first, last)

  return (
    <div
      ref={list}
      data-filmstrip=""
      dir="rtl" // the scroll bar stands at the window's edge, away from the picture
      className="filmstrip-list show-scrollbar-on-hover h-full shrink-0 overflow-y-auto overflow-x-hidden"
      style={{ width: item.width + 10 }}
    >
      <div dir="ltr" className="relative" role="listbox" style={{ height: offsets[images.length]! + finElementLength }}>
        {Array.from({ length: Math.max(0, last - first) }, (_, at) => {
          const index = first + at
          const image = images.at(index)!
          return (
            <FilmstripItem
              key={image.id}
              image={image}
              index={index}
              count={images.length}
              isActive={index === activeIndex}
              top={offsets[index]!}
              onChoose={chooseImage}
            />
          )
        })}
      </div>
    </div>
  )
})

const chooseImage = (image: Asset) => showImage(image, 'click')

/** Computed anew only when the order or a scene changes, not at a rating. */
function useOffsets(): Float64Array {
  const order = useSelector(selectDisplayedOrder)
  const scenes = useSelector(selectSceneGroups)
  return useMemo(
    () => filmstripOffsets(order.places.length, item.height, index => scenes.of[order.places[index]!]),
    [order, scenes],
  )
}

/** What is in view from its middle outwards, then the next screens on both sides. */
function useWantedThumbnails(images: RecordList<Asset>, first: number, last: number): void {
  useEffect(() => {
    const middle = (first + last) >> 1
    const wanted: Asset[] = []
    for (let step = 0; step <= (last - first) * 2; step++) {
      for (const index of step ? [middle + step, middle - step] : [middle]) {
        const image = images.at(index)
        if (image) wanted.push(image)
      }
    }
    thumbnails.prepare(wanted)
  }, [images, first, last])
}
