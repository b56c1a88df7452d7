import { type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { pictures as addresses } from '../../../platform/engine/contract.ts'
import { trackInProject } from '../../analytics/events/track.ts'
import { appendStyleQuery, quorrinPreviewUrl } from '../../clients/engine/address.ts'
import type { Point, Size } from '../../core/geometry.ts'
import type { RootState } from '../../core/store.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { isNoCrop, isQuarterTurn, swapSizeForRotation } from '../../images/model/crop.ts'
import {
  type CropGeometry,
  createCropGeometry,
  type Handle,
  moved,
  resized,
  toExport,
} from '../../images/model/cropGeometry.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectCropPanelOpen, selectZoomActive } from '../../images/select.ts'
import { selectCanvasColour } from '../../preferences/select.ts'
import { useStyledImage } from '../../styles/useStyledImage.ts'
import { cn } from '../../ui/cn.ts'
import { CLICK_PX } from '../../ui/keys/press.ts'
import { LateSpinner } from '../../ui/progress/LateSpinner.tsx'
import { selectLoadedAsset } from '../../viewer/select.ts'
import {
  checkRatio,
  cropAnalytics,
  cropFrame,
  editCrop,
  endCropping,
  flushCrop,
  levelCrop,
  recogniseRatio,
  takeStoredCrop,
} from './editing.ts'
import { sideOfFrame, turningCursor } from './model/turningCursor.ts'
import { selectCropPicture, selectCurrentCrop, selectIsAspectRatioLocked, setCropPicture } from './state.ts'

/** Shows the whole photograph while it is cropped, under a crop frame that stays centred and upright. */
export function CropMode() {
  const image = useSelector(selectActiveImage)
  const isOpen = useSelector(selectCropPanelOpen)
  const isZoomed = useSelector(selectZoomActive)
  const hasImages = useSelector(selectHasVisibleImages) // a filter may hide the last photograph
  useEffect(() => {
    if (isOpen && (isZoomed || !hasImages)) endCropping('implicit_done')
  }, [isOpen, isZoomed, hasImages])
  useEffect(() => {
    if (isOpen) trackInProject('crop_panel_opened', cropAnalytics())
  }, [isOpen])
  return isOpen && image && <CropModeImage key={image.id} image={image} />
}

const MARGIN = 40
const AGAIN_MS = 2000

function CropModeImage({ image }: { image: Asset }) {
  const dispatch = useDispatch()
  const ground = useSelector(selectCanvasColour)
  const projectId = useSelector((state: RootState) => state.images.projectId)
  const { styleId, modelId } = useStyledImage(image)
  const picture = useSelector(selectCropPicture)
  const currentCrop = useSelector(selectCurrentCrop)
  const area = useRef<HTMLDivElement>(null)
  const [natural, setNatural] = useState<Size | null>(null)
  // the preview's size is rounded, so its aspect ratio is not exact
  const exact = useSelector((state: RootState) => {
    const loaded = selectLoadedAsset(state)
    return loaded && loaded.type !== 'thumb' ? loaded.storedSize.width / loaded.storedSize.height : null
  })
  const rotation = image.rotation ?? 0

  // The file is damaged, which the large picture below reports, or the engine is restarting.
  const [isMissing, setMissing] = useState(false)
  const [attempt, setAttempt] = useState(0)
  useEffect(() => {
    const again = isMissing && setTimeout(setAttempt, AGAIN_MS, attempt + 1)
    return () => clearTimeout(again || undefined)
  }, [isMissing, attempt])

  useEffect(saveCropBeforeCommands, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: undo changes it from elsewhere
  useLayoutEffect(takeStoredCrop, [image.crop])

  useLayoutEffect(() => {
    if (!natural) return
    const stored = exact ? { width: exact, height: 1 } : natural
    const shown = swapSizeForRotation(stored, rotation)
    const fitPicture = () => {
      const { clientWidth, clientHeight } = area.current!
      const scale = Math.min((clientWidth - MARGIN) / shown.width, (clientHeight - MARGIN) / shown.height)
      dispatch(setCropPicture({ width: shown.width * scale, height: shown.height * scale }))
    }
    fitPicture()
    checkRatio()
    const sizes = new ResizeObserver(fitPicture)
    sizes.observe(area.current!)
    return () => {
      sizes.disconnect()
      dispatch(setCropPicture(null))
    }
  }, [natural, exact, rotation, dispatch])
  const isThere = !!picture
  useEffect(() => {
    if (!isThere) return
    recogniseRatio()
    trackInProject('crop_panel_image_changed', cropAnalytics())
  }, [isThere])

  const frame = picture && createCropGeometry(currentCrop, picture, rotation)
  const plain = quorrinPreviewUrl + addresses.preview(projectId ?? '', image.id)
  const address = styleId ? appendStyleQuery(plain, styleId, modelId) : plain
  return (
    <div
      ref={area}
      data-testid="crop-mode"
      style={frame ? { backgroundColor: ground } : undefined} // until then, the large picture below is visible
      className="absolute inset-0 z-10 touch-none select-none overflow-clip"
    >
      <img
        key={attempt}
        src={address}
        alt={image.filename}
        draggable={false}
        onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) => {
          setNatural({ width, height })
          setMissing(false)
        }}
        onError={() => setMissing(true)}
        className={cn('absolute top-1/2 left-1/2 max-w-none', !frame && 'invisible')}
        style={frame ? layerStyle(frame) : undefined}
      />
      {frame ? (
        <Frame frame={frame} />
      ) : (
        !isMissing && (
          <div className="absolute inset-0 grid place-items-center">
            <LateSpinner />
          </div>
        )
      )}
    </div>
  )
}

/** Saves the crop at the end of each drag, and before any command, which might close the shoot. */
function saveCropBeforeCommands(): () => void {
  const listening = new AbortController()
  const early = { capture: true, signal: listening.signal }
  addEventListener('pointerup', flushCrop, early)
  addEventListener('keydown', ({ ctrlKey, metaKey }) => (ctrlKey || metaKey) && flushCrop(), early)
  return () => {
    listening.abort()
    flushCrop()
  }
}

/** Returns the style that puts the centre of the crop in the middle of the area, with upright edges. */
function layerStyle({ center, angle, picture, rotation }: CropGeometry): React.CSSProperties {
  const { width, height } = isQuarterTurn(rotation) ? { width: picture.height, height: picture.width } : picture
  const shift = { x: picture.width / 2 - center.x, y: picture.height / 2 - center.y }
  return {
    width,
    height,
    transform: `translate(-50%, -50%) rotate(${-angle}deg) translate(${shift.x}px, ${shift.y}px) rotate(${rotation}deg)`,
  }
}

/** The handles of the crop frame. An edge can be dragged anywhere, and corners lie over the ends of the edges. */
const handles: readonly (Handle & { cursor: string; place: string })[] = [
  { x: 0, y: -1, cursor: 'ns-resize', place: 'top-0 left-1/2 h-5 w-full' },
  { x: 1, y: 0, cursor: 'ew-resize', place: 'top-1/2 left-full h-full w-5' },
  { x: 0, y: 1, cursor: 'ns-resize', place: 'top-full left-1/2 h-5 w-full' },
  { x: -1, y: 0, cursor: 'ew-resize', place: 'top-1/2 left-0 h-full w-5' },
  { x: -1, y: -1, cursor: 'nwse-resize', place: 'top-0 left-0 size-8' },
  { x: 1, y: -1, cursor: 'nesw-resize', place: 'top-0 left-full size-8' },
  { x: 1, y: 1, cursor: 'nwse-resize', place: 'top-full left-full size-8' },
  { x: -1, y: 1, cursor: 'nesw-resize', place: 'top-full left-0 size-8' },
]

type Drag = (start: CropGeometry, by: Point, from: Point, to: Point) => void

function Frame({ frame }: { frame: CropGeometry }) {
  const isLocked = useSelector(selectIsAspectRatioLocked)
  const ground = useSelector(selectCanvasColour)
  const ring = useRef<HTMLDivElement>(null)

  const drag = (change: Drag) => (event: PointerEvent<HTMLElement>) => {
    const start = cropFrame()
    if (event.button !== 0 || !start) return
    event.stopPropagation()
    const { left, top, width, height } = ring.current!.getBoundingClientRect()
    const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => ({
      x: clientX - left - width / 2,
      y: clientY - top - height / 2,
    })
    const from = pointOf(event)
    // A crop that is there already can be changed by a single pixel.
    let isDragging = change !== level && !isNoCrop(toExport(start))
    const target = event.currentTarget
    target.setPointerCapture(event.pointerId)
    const listening = new AbortController()
    target.addEventListener(
      'pointermove',
      move => {
        const to = pointOf(move as MouseEvent)
        const by = { x: to.x - from.x, y: to.y - from.y }
        isDragging ||= Math.hypot(by.x, by.y) > CLICK_PX
        if (isDragging) change(start, by, from, to)
      },
      listening,
    )
    target.addEventListener('lostpointercapture', () => listening.abort(), listening)
  }
  const level: Drag = (start, _, from, to) => {
    const turn = ((Math.atan2(from.y, from.x) - Math.atan2(to.y, to.x)) * 180) / Math.PI
    levelCrop(start.angle + ((turn + 540) % 360) - 180)
  }
  return (
    <div
      ref={ring}
      data-testid="crop-ring"
      className="absolute inset-0"
      onPointerDown={drag(level)}
      onPointerMove={({ clientX, clientY, currentTarget }) => {
        const { left, top, width, height } = currentTarget.getBoundingClientRect()
        const place = sideOfFrame({ x: clientX - left - width / 2, y: clientY - top - height / 2 }, frame.size)
        currentTarget.style.cursor = turningCursor(place)
      }}
    >
      <div
        data-testid="crop-frame"
        onPointerDown={drag((start, by) => editCrop(moved(start, by)))}
        style={{
          width: frame.size.width,
          height: frame.size.height,
          boxShadow: `0 0 0 9999px color-mix(in srgb, ${ground} 60%, transparent)`,
        }}
        className="group absolute top-1/2 left-1/2 -translate-1/2 cursor-move border border-white outline outline-black/40"
      >
        <div className="pointer-events-none absolute inset-0 opacity-0 group-hover:opacity-100">
          {[1, 2].map(third => (
            <span key={third}>
              <span className="absolute inset-y-0 w-px bg-white/60" style={{ left: `${(100 * third) / 3}%` }} />
              <span className="absolute inset-x-0 h-px bg-white/60" style={{ top: `${(100 * third) / 3}%` }} />
            </span>
          ))}
        </div>
        {handles.map(({ x, y, cursor, place }) => (
          <div
            key={`${x}${y}`}
            data-testid={`crop-handle-${x}${y}`}
            style={{ cursor }}
            // the frame stays centred, so the crop must grow by twice the distance for the edge to follow the pointer
            onPointerDown={drag((start, by) =>
              editCrop(resized(start, { x, y }, { x: 2 * by.x, y: 2 * by.y }, isLocked)),
            )}
            className={cn('absolute flex -translate-1/2 items-center justify-center', place)}
          >
            <span
              className={cn(
                'bg-white shadow-tooltip',
                x && y ? 'size-3 rounded-full' : x ? 'h-10 w-[5px] rounded-full' : 'h-[5px] w-10 rounded-full',
              )}
            />
          </div>
        ))}
      </div>
    </div>
  )
}
