/*
 * Draws the scrollable strip of scenes and creates elements for just the stretch that useStrip
 * reports as drawn. Scene lengths become start positions through sceneLines, and these place the
 * thumbnails, the placeholders and the closing element absolutely inside a box as long as the
 * whole strip. Two kinds of index meet here: scene indexes count along the sorted scenes, while
 * spans and the selection count positions among the displayed photographs, and spanOfScene
 * converts from the first to the second. The photographs of the active scene are laid over the
 * same scrolling box, so they move together with the scenes.
 */
import { useEffect, useMemo } from 'react'
import { useSelector } from 'react-redux'
import { recordOf } from '../../../core/records.ts'
import { selectSortedScenes } from '../../../filters/sceneLists.ts'
import { selectActiveSceneIndex, spanOfScene } from '../../../filters/scenes.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../../filters/select.ts'
import { firstIndexFrom, selectSelectedPositions } from '../../../filters/selection.ts'
import { isRated } from '../../../images/model/image.ts'
import { hasAssessments, selectFinElementSelected } from '../../../images/select.ts'
import { selectFilmstripPosition, selectFilmstripVisibility } from '../../../preferences/select.ts'
import { selectAreScenesReady } from '../../../projects/select.ts'
import { cn } from '../../../ui/cn.ts'
import type { Span } from '../../../ui/lists/lines.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { prepareThumbnailsAt } from '../../../viewer/lookAhead.ts'
import { useScrollToIndexEvent } from '../../../viewer/navigation.ts'
import { type StripSide, sceneLines, scenesStripWidths, widthOfScenesStrip } from '../model/scenesFilmstrip.ts'
import { useStrip } from '../useStrip.ts'
import { ActiveSceneImageStrip } from './ActiveSceneImageStrip.tsx'
import { FilmstripFinElement } from './FilmstripFinElement.tsx'
import { SceneHolePlaceholder, SceneThumbnail } from './SceneThumbnail.tsx'

/** The scenes beside or below the large picture, and next to them the photographs of the active scene. */
export function ScenesFilmstrip() {
  // Every position other than the bottom counts as left. Both selectors run before the early
  // return, which keeps the order of hooks the same whether the strip is hidden or not.
  const side = useSelector(selectFilmstripPosition) === 'bottom' ? 'bottom' : 'left'
  if (useSelector(selectFilmstripVisibility) === 'hidden') return null
  // The key makes React mount a new strip when the side changes, so no state or scroll position
  // measured along one axis is carried over to the other.
  return <Strip key={side} side={side} />
}

function Strip({ side }: { side: StripSide }) {
  const onBottom = side === 'bottom'
  const { t } = useTranslation()
  const scenes = useSelector(selectSortedScenes)
  const activeScene = useSelector(selectActiveSceneIndex)
  const images = useSelector(selectDisplayedImages)
  const activeIndex = useSelector(selectActiveImageIndex)
  const selected = useSelector(selectSelectedPositions)
  const isAtEnd = useSelector(selectFinElementSelected)
  const areScenesReady = useSelector(selectAreScenesReady)
  // The start positions depend on the number of scenes and the side alone, but a new scenes object
  // also renews them. The result also answers for the index just after the last scene, which is
  // where the closing element begins.
  const lines = useMemo(() => sceneLines(scenes.length, side), [scenes, side])
  // At the end the active index is scenes.length, one past the last scene: with 8 scenes, indexed
  // 0 to 7, it is 8. Null means that no scene is active. The drawn range excludes its last index,
  // and start and start + room bound the visible stretch that is handed to the strip of
  // photographs.
  const { list, drawn, start, room, reveal } = useStrip({
    onBottom,
    items: scenes,
    lines,
    active: isAtEnd ? scenes.length : (activeScene ?? null),
    aim: 'middle',
  })
  // Without a scene id the strip goes to its beginning. An id that is not in the list gives -1,
  // which is raised to 0 and so leads there too.
  useScrollToIndexEvent((_, sceneId) => reveal(Math.max(0, sceneId === undefined ? 0 : scenes.indexOf(sceneId))))
  const { first, last } = drawn
  // Has the thumbnails of the drawn scenes prepared by the position of their first photograph.
  // Negative positions are dropped, as they point at no displayed photograph. The effect runs
  // again when the drawn range, the scenes or the order of photographs changes, because each of
  // these can change the positions.
  useEffect(() => {
    const covers = Array.from({ length: last - first }, (_, at) => spanOfScene(scenes, images.order, first + at).first)
    prepareThumbnailsAt(covers.filter(position => position >= 0))
  }, [first, last, scenes, images.order])

  // A scene counts as selected when all its photographs are, so a partial selection leaves it
  // unmarked. Entries with a negative sceneOf are photographs without a scene and never count.
  const isSceneSelected = (index: number) => {
    const span = spanOfScene(scenes, images.order, index)
    return scenes.sceneOf[index]! >= 0 && isWhollyAmong(selected, span)
  }
  // A line lies between the scene at the index and the one before it, so either can colour it.
  // With scene 3 active, the lines of 3 and 4 are marked. Index 0 must not be passed, since this
  // would ask about scene -1; the caller gives the first scene no line instead.
  const isMarked = (mark: (index: number) => boolean, index: number) => mark(index) || mark(index - 1)
  const widths = scenesStripWidths[side]
  const width = widthOfScenesStrip(side)
  // What remains without the photographs of the active scene. The list shrinks to this at the end,
  // when those photographs are not drawn.
  const narrow = width - widths.images
  return (
    <div
      data-filmstrip=""
      // the strip is narrower at the end but keeps its space, because the large picture is drawn for a fixed size
      className={cn('relative flex shrink-0 bg-tui', onBottom ? 'w-full flex-col justify-end' : 'h-full')}
      style={onBottom ? { height: width } : { width }}
    >
      <div
        ref={list}
        dir={onBottom ? 'ltr' : 'rtl'} // puts the scroll bar at the edge of the window, away from the picture
        className={cn(
          'filmstrip-list show-scrollbar-on-hover bg-backgroundGray dark:bg-plagueis',
          onBottom ? 'overflow-x-auto overflow-y-hidden' : 'overflow-y-auto overflow-x-hidden',
        )}
        style={onBottom ? { height: isAtEnd ? narrow : width } : { width: isAtEnd ? narrow : width }}
      >
        <div
          dir="ltr"
          className={cn('relative isolate overflow-clip', onBottom ? 'h-full min-w-full' : 'min-h-full')}
          style={onBottom ? { width: lines.total } : { height: lines.total }}
        >
          <div
            className={cn('absolute bg-cinderBlock dark:bg-kahu', onBottom ? 'inset-x-0 bottom-0' : 'inset-y-0 left-0')}
            style={onBottom ? { height: widths.scenes } : { width: widths.scenes }}
          />
          <div
            role="listbox"
            aria-label={t('toolbar.button.viewMode.scenes')}
            aria-multiselectable
            tabIndex={0} // makes screen readers pass keys on to the photographs
            className="outline-none"
          >
            {Array.from({ length: last - first }, (_, at) => {
              // The loop counts from zero within the drawn range, and adding first gives the real
              // index among all scenes. With a range from 20 to 30, the third cell is scene 22.
              const index = first + at
              const { imageIds } = scenes.at(index)!
              const place = { side, index, offset: lines.startOf(index) }
              // The first photograph stands for the scene. If its record is not there, the cell is
              // left out, and its space stays empty because the others are placed by their own
              // offsets.
              const image = recordOf(images.records, imageIds[0]!)
              if (!image) return null
              // A negative value marks photographs without a scene. They are awaited while the
              // scenes of the project are not ready and at least one of these photographs has no
              // assessments; otherwise the placeholder shows the photograph itself.
              if (scenes.sceneOf[index]! < 0)
                return (
                  <SceneHolePlaceholder
                    key={scenes.idAt(index)}
                    image={image}
                    isAwaited={!areScenesReady && imageIds.some(id => !hasAssessments(recordOf(images.records, id)!))}
                    {...place}
                  />
                )
              // An active scene is never passed as selected, so its active look wins. The line
              // works the other way round: selection is tested first and includes the active
              // scene. If scene 3 is active and wholly selected, its cell looks active while the
              // lines of 3 and 4 have the selected colour.
              return (
                <SceneThumbnail
                  key={scenes.idAt(index)}
                  {...place}
                  image={image}
                  sceneCount={scenes.length}
                  imageCount={imageIds.length}
                  ratedCount={imageIds.filter(id => isRated(recordOf(images.records, id)!)).length}
                  isActive={index === activeScene}
                  isSelected={index !== activeScene && isSceneSelected(index)}
                  line={
                    index === 0
                      ? undefined
                      : isMarked(isSceneSelected, index)
                        ? 'selected'
                        : isMarked(index => index === activeScene, index)
                          ? 'active'
                          : 'plain'
                  }
                />
              )
            })}
            {!isAtEnd && activeScene !== undefined && activeIndex !== null && (
              <ActiveSceneImageStrip
                side={side}
                images={images}
                span={spanOfScene(scenes, images.order, activeScene)}
                scene={activeScene}
                activeIndex={activeIndex}
                selected={selected}
                sight={{ start, end: start + room }}
                total={Math.max(lines.total, room)}
              />
            )}
          </div>
          <FilmstripFinElement
            isActive={isAtEnd}
            style={
              onBottom
                ? {
                    left: lines.startOf(scenes.length),
                    width: lines.total - lines.startOf(scenes.length),
                    bottom: 0,
                    height: widths.scenes,
                  }
                : {
                    top: lines.startOf(scenes.length),
                    height: lines.total - lines.startOf(scenes.length),
                    left: 0,
                    width: widths.scenes,
                  }
            }
          />
        </div>
      </div>
    </div>
  )
}

/** Whether a sorted list of positions contains the whole span. */
function isWhollyAmong(positions: Uint32Array, { first, last }: Span): boolean {
  // Comparing the two ends is enough because the positions ascend without duplicates. For the span
  // 5 to 8, whose end is excluded, and the positions 2, 5, 6, 7, 9, the search gives index 1, and
  // index 1 + 8 - 5 - 1 = 3 holds 7, so the span is contained. With 5, 7, 9 the last index holds 9
  // and the answer is false. An index past the end reads undefined, which also gives false.
  const at = firstIndexFrom(positions, first)
  return positions[at] === first && positions[at + last - first - 1] === last - 1
}
