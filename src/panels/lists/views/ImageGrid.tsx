/*
 * Connects the virtual grid to the store, the keyboard and the preparation of thumbnails.
 * VirtualImageGrid decides which cells exist and calls back with their places, with its layout and
 * with the span in sight, and the functions here answer with cells, an outline and preparatory
 * work. The active position combines the store with a pending key move, so the marks can run ahead
 * of the store. The column count is shared with the navigation keys through a module-level value
 * that is updated at each reported layout.
 */
import { useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { whenExpressionTokenValues } from '../../../commands/whenTokens.ts'
import { appStore } from '../../../core/store.ts'
import {
  selectActiveImageIndex,
  selectDisplayedImages,
  selectDisplayedList,
  selectImageIndexRanges,
  selectSortedFilteredImageCount,
} from '../../../filters/select.ts'
import { includesPosition, selectSelectedPositions } from '../../../filters/selection.ts'
import { gridColumnCount } from '../../../images/navigation.ts'
import { selectGridThumbnailWidth } from '../../../preferences/select.ts'
import { selectAddStyleForThumbnails } from '../../../styles/select.ts'
import { isMenuOpen } from '../../../ui/keys/focusReturn.ts'
import { finishPress } from '../../../ui/keys/press.ts'
import { isPressingControl } from '../../../ui/keys/pressing.ts'
import { isEditableElement } from '../../../ui/keys/textFields.ts'
import type { GridLayout } from '../../../ui/lists/gridLayout.ts'
import type { Span } from '../../../ui/lists/lines.ts'
import type { ListItems } from '../../../ui/lists/listView.ts'
import { type CellPlace, type GridHandle, VirtualImageGrid } from '../../../ui/lists/VirtualImageGrid.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { goToView } from '../../../viewer/goToView.ts'
import { useHoveredScene } from '../../../viewer/hoveredScene.ts'
import { lookAheadInGrid, prepareThumbnailsInList } from '../../../viewer/lookAhead.ts'
import { useDecisionWithKey, usePendingMove, useScrollToIndexEvent } from '../../../viewer/navigation.ts'
import { imageUpdates } from '../../../viewer/workflows/engineFindings.ts'
import { following } from '../following.ts'
import { noteCellSize, sharpenAtRest, sharpenChanged, sharpenLater, stopSharpening } from '../sharpCells.ts'
import { GridImageCell } from './GridImageCell.tsx'
import { HoveredSceneOutline } from './HoveredSceneOutline.tsx'

/** All photographs of the shoot that pass the filters, in a grid. */
export function ImageGrid() {
  const { t } = useTranslation()
  const list = useSelector(selectDisplayedList)
  const images = useSelector(selectDisplayedImages)
  const addStyle = useSelector(selectAddStyleForThumbnails)
  const activeIndex = useSelector(selectActiveImageIndex)
  const marks = useMarks(list, activeIndex)
  const numbers = useSelector(selectImageIndexRanges)
  const count = useSelector(selectSortedFilteredImageCount)
  const thumbnailWidth = useSelector(selectGridThumbnailWidth)
  const grid = useRef<GridHandle>(null)
  useSpaceKey()
  useScrollToIndexEvent(index => grid.current?.reveal(index))
  // After a decision by key, scrolls to the photograph only if it is out of sight, so the grid
  // does not jump under the user. A photograph that has left the list has position -1 and is
  // ignored.
  useDecisionWithKey(id => {
    const position = list.indexOf(id)
    if (position >= 0 && !grid.current?.isInSight(position)) grid.current?.reveal(position)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: what lies ready is drawn in it
  useEffect(() => lookAheadInGrid(images, activeIndex), [images, activeIndex, addStyle])
  // Returns the function as the cleanup of the effect, so it runs when the grid goes away. Passing
  // it directly would call it on mount instead.
  useEffect(() => stopSharpening, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: at each move
  useEffect(sharpenLater, [marks.active])
  // biome-ignore lint/correctness/useExhaustiveDependencies: any of them may have changed
  useEffect(sharpenChanged, [images, addStyle])

  const { hoveredSceneId } = useHoveredScene()
  // A photograph without a scene has undefined here, which is not equal to the null that stands
  // for no hovered scene, so it does not match by accident.
  const isHovered = (position: number) => images.at(position)?.sceneId === hoveredSceneId
  const renderOutline = ({ first, last }: Span, placeOf: (position: number) => CellPlace) => {
    const cells = Array.from({ length: last - first }, (_, at) => first + at).filter(isHovered)
    // Turns the style of a cell into a rectangle: left 200 and top 0 become x 200 and y 0, while
    // the width and height pass through unchanged.
    const rects = cells.map(placeOf).map(({ style: { left: x, top: y, ...size } }) => ({ x, y, ...size }))
    return <HoveredSceneOutline rects={rects} />
  }
  // The position must be valid in images, as the assertion skips the check. The key is the id of
  // the image, so a cell keeps its element when sorting moves it.
  const renderCell = (position: number, place: CellPlace) => {
    const image = images.at(position)!
    return (
      <GridImageCell
        key={image.id}
        image={image}
        position={position}
        place={place}
        number={numbers.at(position).startIndex}
        lastNumber={numbers.at(position).endIndex}
        count={count}
        isActive={position === marks.active}
        isSelected={marks.isSelected(position)}
        isDimmed={hoveredSceneId !== null && !isHovered(position)}
      />
    )
  }
  return (
    <VirtualImageGrid
      ref={grid}
      items={list}
      activeImageIndex={marks.active}
      thumbnailWidth={thumbnailWidth}
      label={t('toolbar.button.viewMode.grid')}
      following={following}
      renderCell={renderCell}
      renderOver={hoveredSceneId === null ? undefined : renderOutline}
      onLayout={noteLayout}
      onSight={noteSight}
    />
  )
}

/** Returns the active and selected positions. They follow a key press at once, as the large picture does. */
function useMarks(list: ListItems, activeIndex: number | null) {
  const selected = useSelector(selectSelectedPositions)
  const ahead = usePendingMove()
  const aheadIndex = list.indexOf(ahead?.value ?? '')
  // Tests for a negative number because 0 is a valid position. A pending photograph that is not in
  // the list leaves the active index of the store in place.
  const active = aheadIndex < 0 ? activeIndex : aheadIndex
  // A plain move will leave just its target selected, so this is shown before the store has
  // changed. If the store still has 4 selected and a move to 5 is pending, only 5 is marked. A
  // move that keeps or brings a selection uses the stored positions meanwhile.
  const isAlone = ahead && !ahead.maintainSelection && !ahead.selection
  return {
    active,
    isSelected: (position: number) => (isAlone ? position === active : includesPosition(selected, position)),
  }
}

function noteLayout({ columnCount, picture }: GridLayout): void {
  gridColumnCount.current = columnCount // for the keys that move by row
  noteCellSize(picture)
}

function noteSight(seen: Span): void {
  prepareThumbnailsInList(seen)
  sharpenAtRest(seen)
  imageUpdates.markFastNavigation(250)
}

/** Makes the space key open the photograph. By default it would scroll the grid. */
function useSpaceKey(): void {
  useEffect(() => {
    const heed = (event: KeyboardEvent) => {
      if (event.key !== ' ' || event.defaultPrevented) return
      // In these cases the space key belongs to the menu, the text field or the control, so its
      // default action is left alone.
      if (isMenuOpen() || isEditableElement(event.target) || isPressingControl(event)) return
      // Comes before the next test on purpose of order: a held key, or one pressed while
      // projectFocused is false, opens nothing but must not scroll the grid either.
      event.preventDefault()
      // Reads the state at the time of the key press. The listener is added once, so a value
      // captured at render would become outdated.
      const { projectFocused } = whenExpressionTokenValues(appStore.getState(), document.activeElement)
      if (event.repeat || !projectFocused) return
      finishPress()
      goToView('loupe')
    }
    addEventListener('keydown', heed)
    return () => removeEventListener('keydown', heed)
  }, [])
}
