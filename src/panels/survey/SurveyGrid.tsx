/*
 * Lays out the selected visible photographs as tiles of equal size and lets the keyboard move
 * among them or remove the active one. The measured size of the container and the number of tiles
 * give the layout, which gives the space for each picture. That space goes to the tiles, to the
 * parent through `onRoom`, and in the faces view to the drawing of close-ups. When there are more
 * photographs than fit, a window of them is shown that follows the active one, and a last tile
 * counts the rest.
 */
import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { fetchImageFaces, onFaces, peekImageFaces } from '../../assessments/faces.ts'
import { isPressOf } from '../../commands/keyboard.ts'
import { selectEffectiveShortcuts } from '../../commands/select.ts'
import type { Size } from '../../core/geometry.ts'
import { platform } from '../../core/platform.ts'
import { appStore } from '../../core/store.ts'
import { selectSelectedVisibleImages } from '../../filters/selection.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { surveyedCloseUps } from '../../pictures/stage.ts'
import { selectAddStyle } from '../../styles/select.ts'
import { finishPress } from '../../ui/keys/press.ts'
import { useElementSize } from '../../ui/lists/useElementSize.ts'
import type { MovableView } from '../../viewer/views/moving/movableView.ts'
import { ViewerToast } from '../../viewer/views/ViewerToast.tsx'
import { closeUpsOf, selectIsHotPointAllowed } from '../closeUps/closeUpsOf.ts'
import {
  firstShown,
  mostTiles,
  type SurveyViewType,
  surveyLayout,
  surveyStep,
  TILE_FOOT,
  TILE_FRAME,
} from './model/surveyLayout.ts'
import { SurveyTile } from './SurveyTile.tsx'
import { activate, removeFromSurvey } from './survey.ts'

/**
 * Must agree with the `p-2` class of the container, which takes 8 pixels on each side.
 */
const PADDING = 8

interface SurveyGridProps {
  viewType: SurveyViewType
  /** The zoom and position for all photographs, or null to show them whole. */
  view: MovableView | null
  /** Reports the space for each photograph. */
  onRoom: (room: Size) => void
}

export function SurveyGrid({ viewType, view, onRoom }: SurveyGridProps) {
  const surveyed = useSelector(selectSelectedVisibleImages)
  const activeId = useSelector(selectActiveImageId)
  const place = useRef<HTMLDivElement>(null)
  const { width, height } = useElementSize(place)
  const most = mostTiles[viewType]
  const isTooMuch = surveyed.length > most
  // One cell is given up for the tile with the plus sign. With 30 photographs in the images view,
  // where 12 tiles are allowed, 11 are shown and the last tile says 19.
  const shown = isTooMuch ? most - 1 : surveyed.length
  const [former, setFirst] = useState(0)
  const first = firstShown(former, { active: surveyed.indexOf(activeId ?? ''), shown, count: surveyed.length })
  // Setting state while rendering makes React render again at once, before the tiles. It settles
  // after one step, because `firstShown` returns its own result unchanged: with 11 of 30 shown and
  // position 19 active, 0 becomes 9 and 9 stays 9.
  if (first !== former) setFirst(first)
  const images = useMemo(
    () => Array.from({ length: shown }, (_, at) => surveyed.at(first + at)!),
    [surveyed, shown, first],
  )
  // At least 1, because the layout divides by the area and the size is 0 until the container has
  // been measured.
  const area = { width: Math.max(1, width - 2 * PADDING), height: Math.max(1, height - 2 * PADDING) }
  const { columns, tile } = surveyLayout(images.length + Number(isTooMuch), area, viewType)
  // A tile of 400 by 298 leaves 366 by 244 for the picture. The object must stay the same while
  // its numbers do: the effect below sets state in the parent, so a new object on each render
  // would start an endless loop.
  const room = useSame({ width: tile.width - TILE_FRAME, height: tile.height - TILE_FRAME - TILE_FOOT })
  useLayoutEffect(() => onRoom(room), [room, onRoom])
  // Null turns the request for faces off, both in the images view and before the container has a
  // size.
  useFaces(images, viewType === 'faces' && width > 0 ? room : null)

  useActiveAmong(images, activeId)

  const deselect = useSelector(selectEffectiveShortcuts)['survey-mode-deselect']!
  // An effect event sees the values of the latest render, so the listener below can be registered
  // once and still know the current tiles and columns.
  const press = useEffectEvent((event: KeyboardEvent) => {
    // Keys that another handler has used, or that belong to a slider, menu or input, are left
    // alone.
    if (event.defaultPrevented || isForControl(event.target)) return
    // Repeats are ignored, so that holding the key down doesn't remove one photograph after
    // another.
    if (!event.repeat && isPressOf(event, deselect, platform)) {
      finishPress() // may make another photograph the active one
      // The ID is read from the store again because `activeId` still comes from the last render.
      removeFromSurvey(selectActiveImageId(appStore.getState()) ?? '', 'key_press')
    }
    if (event.ctrlKey || event.metaKey || event.altKey || !event.key.startsWith('Arrow')) return
    event.preventDefault()
    const at = images.findIndex(({ id }) => id === activeId)
    // The tile with the plus sign isn't counted, so the arrow keys can't lead to it.
    const next = surveyStep(event.key, at, images.length, columns)
    if (next !== null) activate(images[next]!.id, 'key_press', 'next_prev')
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event)
    addEventListener('keydown', listener)
    return () => removeEventListener('keydown', listener)
  }, [])

  return (
    <div ref={place} className="relative min-w-0 grow bg-backgroundGray p-2">
      {width > 0 && (
        <div className="flex size-full flex-wrap content-center justify-center">
          {images.map(image => (
            <SurveyTile
              key={image.id}
              image={image}
              size={tile}
              room={room}
              viewType={viewType}
              view={view}
              isActive={image.id === activeId}
              isAlone={surveyed.length === 1}
            />
          ))}
          {isTooMuch && (
            <div style={tile} className="flex items-center justify-center gap-1 text-[38px] text-shadyLady">
              <Plus size={32} strokeWidth={1.5} />
              <span data-testid="survey-more">{surveyed.length - images.length}</span>
            </div>
          )}
        </div>
      )}
      <ViewerToast />
    </div>
  )
}

/**
 * Makes another photograph active when the active one leaves the comparison, so that nobody rates a photograph that is
 * not visible.
 */
function useActiveAmong(images: readonly Asset[], activeId: string | null): void {
  // Remembers where the active photograph was, as its position can no longer be found once it has
  // left.
  const last = useRef(0)
  const at = images.findIndex(({ id }) => id === activeId)
  useLayoutEffect(() => {
    // The photograph that moves up into the gap becomes active, or the last one if there was none
    // behind it. If B leaves A, B, C, position 1 is now C; if C leaves, position 2 is limited to
    // 1, which is B. With no photographs left, nothing is activated.
    if (at >= 0) last.current = at
    else if (images.length) activate(images[Math.min(last.current, images.length - 1)]!.id, 'adhoc', 'adhoc')
  }, [images, at])
}

const isForControl = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest('[role=slider], [role=menu], input')

/** Requests the faces of all photographs together, and draws their close-ups as they arrive. */
function useFaces(images: readonly Asset[], room: Size | null): void {
  const allowHotPoint = useSelector(selectIsHotPointAllowed)
  const addStyle = useSelector(selectAddStyle)
  useEffect(() => {
    if (!room) return
    // The close-ups are drawn in device pixels: a room of 366 by 244 at a ratio of 2 needs 732 by
    // 488.
    const scale = devicePixelRatio
    surveyedCloseUps.allow({ loads: 4 })
    surveyedCloseUps.resize({ width: Math.round(room.width * scale), height: Math.round(room.height * scale) })
    // Photographs without a close-up to draw contribute an empty list and so drop out. This runs
    // again with the whole list whenever faces arrive.
    const draw = () =>
      surveyedCloseUps.prepare(
        images.flatMap(image => closeUpsOf(addStyle(image), peekImageFaces(image), allowHotPoint)?.picture ?? []),
      )
    // Draws what is already known first, then subscribes, and only then requests, so that no
    // arrival is missed.
    draw()
    const stop = onFaces(draw)
    fetchImageFaces(images)
    return () => {
      // Unsubscribing comes first, so that faces arriving late can't fill the list again after it
      // has been emptied.
      stop()
      surveyedCloseUps.prepare([])
    }
  }, [images, room, allowHotPoint, addStyle])
}

/**
 * Returns the same object until one of the numbers changes, which makes it fit for dependency
 * lists.
 */
function useSame({ width, height }: Size): Size {
  return useMemo(() => ({ width, height }), [width, height])
}
