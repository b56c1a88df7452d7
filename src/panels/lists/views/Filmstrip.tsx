/*
 * Draws the thumbnails as one scrolling line, horizontal at the bottom or vertical at the side,
 * and creates items just for the span of positions that useStrip returns. The preferences are
 * bundled into one look, and the displayed order and the scenes are turned into start offsets,
 * which useStrip needs to work out the span and to reveal a position. The items, the halo of the
 * hovered scene and the button at the end are all placed from the same offsets, so they stay
 * aligned. Strip reads the shared state from the store and hands each item its own values.
 */
import { memo, useEffect, useMemo } from 'react'
import { useSelector } from 'react-redux'
import { selectShootHighlightSets } from '../../../assessments/select/highlights.ts'
import {
  selectActiveImageIndex,
  selectDisplayedImages,
  selectDisplayedList,
  selectDisplayedOrder,
  selectImageIndexRanges,
  selectSortedFilteredImageCount,
} from '../../../filters/select.ts'
import { includesPosition, selectSelectedPositions } from '../../../filters/selection.ts'
import { selectActiveImage, selectFinElementSelected, selectSceneGroups } from '../../../images/select.ts'
import {
  selectFilmstripPosition,
  selectFilmstripVisibility,
  selectThumbnailDisplay,
} from '../../../preferences/select.ts'
import { selectIsAwaitingFirstPass } from '../../../projects/select.ts'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useHoveredScene } from '../../../viewer/hoveredScene.ts'
import { prepareThumbnailsInList } from '../../../viewer/lookAhead.ts'
import { useScrollToIndexEvent } from '../../../viewer/navigation.ts'
import {
  type FilmstripLook,
  filmstripItemSize,
  filmstripLines,
  finElementLength,
  placeInScene,
} from '../model/filmstrip.ts'
import { useStrip } from '../useStrip.ts'
import { FilmstripFinElement } from './FilmstripFinElement.tsx'
import { FilmstripItem } from './FilmstripItem.tsx'
import { SceneHoverHalo } from './SceneHoverHalo.tsx'

const SCROLL_BAR = 10

/** The thumbnails beside or below the large picture, depending on the preferences. */
export function Filmstrip() {
  const look = useLook()
  // This return has to stay below useLook and the selector: React needs the same hooks in the same
  // order at each render, also while the strip is hidden.
  if (useSelector(selectFilmstripVisibility) === 'hidden') return null
  // The key makes React build a new strip when the position changes, so no scroll offset or
  // measurement of the horizontal strip is carried over to the vertical one.
  return <Strip key={String(look.onBottom)} look={look} />
}

function useLook(): FilmstripLook {
  const onBottom = useSelector(selectFilmstripPosition) === 'bottom'
  const display = useSelector(selectThumbnailDisplay)
  // Keeps the same object until a preference changes. Strip, its items and the item size compare
  // the look by identity, so a new object at each render would defeat their memoization.
  return useMemo(() => ({ onBottom, ...display }), [onBottom, display])
}

const Strip = memo(function Strip({ look }: { look: FilmstripLook }) {
  const { onBottom } = look
  const { t } = useTranslation()
  const images = useSelector(selectDisplayedImages)
  const activeImageIndex = useSelector(selectActiveImageIndex)
  const isAtEnd = useSelector(selectFinElementSelected)
  const selected = useSelector(selectSelectedPositions)
  const activeScene = useSelector(selectActiveImage)?.sceneId
  const highlights = useSelector(selectShootHighlightSets)
  const { hoveredSceneId } = useHoveredScene()
  const isAwaitingVerdict = useSelector(selectIsAwaitingFirstPass)
  const numbers = useSelector(selectImageIndexRanges)
  const count = useSelector(selectSortedFilteredImageCount)
  const item = useMemo(() => filmstripItemSize(look), [look])
  const itemLength = onBottom ? item.width : item.height
  const { sceneOf, lines } = useScenes(itemLength)
  // The button at the end counts as one more position after the photographs. With 40 images at
  // positions 0 to 39, the active position is 40 while the end is selected, and lines.startOf(40)
  // is where the button is placed.
  const { list, drawn, reveal } = useStrip({
    onBottom,
    items: useSelector(selectDisplayedList),
    lines,
    active: isAtEnd ? images.length : activeImageIndex,
    aim: 1.5 * itemLength,
  })
  useScrollToIndexEvent(reveal)
  const { first, last } = drawn
  // Depends on the two numbers and not on the drawn object, so a new object with the same span
  // does not start the preparation again.
  useEffect(() => prepareThumbnailsInList({ first, last }), [first, last])

  // The inner element sets the direction back to left to right, otherwise the thumbnails would
  // inherit the reversed one. It has the full length of the strip, which gives the scroll bar its
  // range although few items exist. The halo and the end button stay outside the listbox because
  // they are not options.
  return (
    <div
      ref={list}
      data-filmstrip=""
      dir={onBottom ? 'ltr' : 'rtl'} // puts the scroll bar at the edge of the window, away from the picture
      className={cn(
        'filmstrip-list show-scrollbar-on-hover shrink-0',
        '[--strip-line:var(--color-cinderBlock)] dark:[--strip-line:var(--color-satansHeart)]',
        '[--strip-outline:var(--color-satansHeart)] dark:[--strip-outline:var(--color-arcticFox)]',
        '[--strip-scene-line:var(--color-arcticFox)] dark:[--strip-scene-line:var(--color-satansHeart)]',
        onBottom ? 'w-full overflow-x-auto overflow-y-hidden' : 'h-full overflow-y-auto overflow-x-hidden',
      )}
      style={onBottom ? { height: item.height + 2 + SCROLL_BAR } : { width: item.width + SCROLL_BAR }}
    >
      <div
        dir="ltr"
        className="relative isolate"
        style={onBottom ? { width: lines.total, height: item.height + 2 } : { height: lines.total }}
      >
        <div
          role="listbox"
          aria-label={t('filmstrip.ariaLabel')}
          aria-multiselectable
          tabIndex={0} // makes screen readers pass keys on to the photographs
          className="group/strip outline-none"
        >
          {Array.from({ length: last - first }, (_, at) => {
            // The span includes first and excludes last: 12 and 20 give eight items, at positions
            // 12 to 19.
            const index = first + at
            const image = images.at(index)!
            const { isFirst, isLast } = placeInScene(index, images.length, sceneOf)
            return (
              <FilmstripItem
                key={image.id}
                image={image}
                index={index}
                number={numbers.at(index).startIndex}
                lastNumber={numbers.at(index).endIndex}
                count={count}
                look={look}
                size={item}
                highlights={highlights}
                isActive={index === activeImageIndex}
                isSelected={includesPosition(selected, index)}
                isNextSelected={!isLast && includesPosition(selected, index + 1)}
                isFirstInScene={isFirst}
                isLastInScene={isLast}
                isInActiveScene={image.sceneId !== undefined && image.sceneId === activeScene}
                firstPassLoading={isAwaitingVerdict(image)}
                offset={lines.startOf(index)}
              />
            )
          })}
        </div>
        {hoveredSceneId !== null && (
          <SceneHoverHalo sceneId={hoveredSceneId} images={images} drawn={drawn} lines={lines} onBottom={onBottom} />
        )}
        <FilmstripFinElement
          isActive={isAtEnd}
          style={
            onBottom
              ? { left: lines.startOf(images.length), width: finElementLength, height: item.height + 2 }
              : { top: lines.startOf(images.length), height: finElementLength, width: item.width }
          }
        />
      </div>
    </div>
  )
})

/** Computed again only when the order or a scene changes, not after a rating. */
function useScenes(itemLength: number) {
  const order = useSelector(selectDisplayedOrder)
  const scenes = useSelector(selectSceneGroups)
  return useMemo(() => {
    // Goes from a position in the strip to a scene in two steps. If order.places is [4, 2, 7],
    // position 1 has the scene in scenes.of[2]. The offsets are built with the same function that
    // later decides the scene borders, so both see the same scenes.
    const sceneOf = (index: number) => scenes.of[order.places[index]!]
    return { sceneOf, lines: filmstripLines(order.places.length, itemLength, sceneOf) }
  }, [order, scenes, itemLength])
}
