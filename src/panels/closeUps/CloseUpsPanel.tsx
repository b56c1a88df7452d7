import { useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import { heldKey, onceReleased } from '../../core/heldKey.ts'
import type { AppStore } from '../../core/store.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectCloseUpsPanelMode, selectZoomActive } from '../../images/select.ts'
import { closeUps, stage } from '../../pictures/stage.ts'
import { selectCloseUpsPanelWidth } from '../../preferences/select.ts'
import { useElementSize } from '../../ui/lists/useElementSize.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { selectIsResizing } from '../../viewer/select.ts'
import { CloseUpsResizer } from './CloseUpsResizer.tsx'
import { CloseUpsView } from './CloseUpsView.tsx'
import { drawAhead } from './drawAhead.ts'
import { useSceneChange } from './useSceneChange.ts'
import { ZoomedCloseUp } from './ZoomedCloseUp.tsx'
import { magnifyPoint } from './zoomed.ts'

/**
 * Shows the faces of the photograph enlarged beside it. While the photograph itself is zoomed, the panel is hidden and
 * the photograph uses its space.
 */
export function CloseUpsPanel() {
  const isZoomed = useSelector(selectZoomActive)
  const isResizing = useSelector(selectIsResizing)
  const hasImages = useSelector(selectHasVisibleImages)
  const isHeld = isZoomed || isResizing
  // Otherwise all large pictures would be drawn again at each step of resizing, and again after zooming in on a face.
  useLayoutEffect(() => stage.holdRoom(isHeld), [isHeld])
  useLayoutEffect(() => () => stage.holdRoom(false), [])
  return !isZoomed && hasImages && <Panel />
}

function Panel() {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const chosen = useSelector(selectCloseUpsPanelWidth)
  const [dragged, setDragged] = useState<number | null>(null)
  const image = useSelector(selectActiveImage)
  const mode = useSelector(selectCloseUpsPanelMode)
  useEffect(() => drawAhead(store), [store])
  useSceneChange()
  return (
    <aside
      data-testid="close-ups-panel"
      aria-label={t('sidenav.tooltip.closeUpsPanelButton')}
      style={{ width: `${dragged ?? chosen}vw` }}
      className="relative shrink-0 border-cinderBlock border-l bg-caspar dark:border-satansHeart dark:bg-plagueis"
    >
      {image && (mode === 'pan' ? <ZoomedCloseUp image={image} /> : <CloseUpsOfActive image={image} />)}
      <CloseUpsResizer width={chosen} onDrag={setDragged} />
    </aside>
  )
}

function CloseUpsOfActive({ image }: { image: Asset }) {
  const place = useRef<HTMLDivElement>(null)
  const room = useElementSize(place)
  const isResizing = useSelector(selectIsResizing)
  const isPassing = useIsPassing(image)
  useLayoutEffect(() => {
    if (isResizing || !room.width || !room.height) return
    const scale = devicePixelRatio
    closeUps.resize({ width: Math.round(room.width * scale), height: Math.round(room.height * scale) })
  }, [room, isResizing])
  return (
    <div ref={place} className="absolute inset-0 overflow-hidden bg-inherit">
      {room.width > 0 && (
        <CloseUpsView
          image={image}
          drawings={closeUps}
          room={room}
          isWaiting={isResizing || isPassing}
          onPoint={(photograph, point, looked) => magnifyPoint(photograph, room, point, looked)}
        />
      )}
    </div>
  )
}

/** Returns whether a held key is passing this photograph. Its faces are then not shown yet. */
function useIsPassing(image: Asset): boolean {
  const [, look] = useReducer((count: number) => count + 1, 0)
  const isPassing = heldKey.isHurried
  // biome-ignore lint/correctness/useExhaustiveDependencies: it may be another key that is held
  useEffect(() => (isPassing ? onceReleased(look) : undefined), [isPassing, image])
  return isPassing
}
