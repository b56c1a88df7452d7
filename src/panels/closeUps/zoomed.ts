import { closeUpsEvent } from '../../analytics/events/panels.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { Point } from '../../core/geometry.ts'
import { appStore } from '../../core/store.ts'
import { mapPointToCropSpace } from '../../images/model/crop.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectCloseUpsPanAndZoom } from '../../images/select.ts'
import { type PanAndZoom, setCloseUpsPanAndZoom } from '../../images/viewer.ts'
import { previews } from '../../pictures/stage.ts'
import { panPositionForPoint } from '../../viewer/model/zoom.ts'
import { setCloseUpsPanelMode } from '../../viewer/panels.ts'
import type { MovableView } from '../../viewer/views/moving/movableView.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'
import type { Looked } from './CloseUpsView.tsx'

const triggers: Record<Looked, string> = { face: 'face_click', keyElement: 'hot_point_click', centre: 'image_click' }

/** Shows the whole photograph in place of the close-ups, with this point in the centre. */
export function magnifyPoint(
  image: Asset,
  room: { width: number; height: number },
  point: Point,
  looked: Looked,
): void {
  const known = previews.getAny(image.id)
  if (!known) return
  const { size, storedSize, rotation } = known
  const at = image.crop ? mapPointToCropSpace(image.crop, point, storedSize, rotation) : point
  const zoom = looked === 'keyElement' ? 0.5 : 1
  const position = panPositionForPoint(at, room, { width: size.width * zoom, height: size.height * zoom })
  appStore.dispatch(setCloseUpsPanAndZoom({ zoom, position }))
  setCloseUpsPanelMode('pan', triggers[looked])
}

const SETTLED_MS = 1000
let telling: ReturnType<typeof setTimeout> | undefined
/** The change that reaches the store in the next frame. */
let next: PanAndZoom | null = null
const listeners = new Set<() => void>()

/** The zoom and position in the close-ups panel. They are kept, so that the next photograph appears in the same way. */
export const closeUpsView: MovableView = {
  getSnapshot: () => next ?? selectCloseUpsPanAndZoom(appStore.getState()),
  subscribe(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  change(change) {
    if (!next) requestAnimationFrame(keep)
    next = { ...closeUpsView.getSnapshot(), ...change }
    for (const listener of [...listeners]) listener()
    const { zoom } = change
    if (zoom === undefined) return
    clearTimeout(telling)
    telling = setTimeout(() => trackAnalyticsEvent(closeUpsEvent, true, 'click', zoom), SETTLED_MS)
  },
}

function keep(): void {
  imageUpdates.markFastNavigation(250)
  if (next) appStore.dispatch(setCloseUpsPanAndZoom(next))
  next = null
}
