import { ZoomIn } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import { useSelector } from 'react-redux'
import { zoomModeOf } from '../../../analytics/context.ts'
import { selectActiveImageFaces, selectKeySubjectFace } from '../../../assessments/faces.ts'
import type { RootState } from '../../../core/store.ts'
import { selectIsFlagEnabled } from '../../../core/surroundings.ts'
import {
  selectActiveImage,
  selectHotPointLockImageId,
  selectZoomActive,
  selectZoomPreset,
  selectZoomState,
} from '../../../images/select.ts'
import type { ZoomState } from '../../../images/viewer.ts'
import { DebugSections, type Section } from '../../../ui/debug/DebugSections.tsx'
import { defaultZoomTarget } from '../../../viewer/model/followTarget.ts'
import { zoomRetargetDiagnostics } from '../../../viewer/zoomRetargetDiagnostics.ts'
import {
  selectEffectiveZoomPreset,
  selectOfferedZoomPresets,
  selectZoomContentSize,
  selectZoomPanPosition,
} from '../../../viewer/zoomView.ts'
import { DebugPanelItem } from '../DebugPanelItem.tsx'

/** Shows why the zoomed view is at its position. */
export const ZoomDebugPanel = () => (
  <DebugPanelItem id="zoom" name="Zoom state" icon={<ZoomIn size={14} />}>
    <ZoomDebugSections />
  </DebugPanelItem>
)

function ZoomDebugSections() {
  const run = useSyncExternalStore(zoomRetargetDiagnostics.subscribe, zoomRetargetDiagnostics.getSnapshot)
  const zoomed = useSelector(selectZoomed, (one, other) => JSON.stringify(one) === JSON.stringify(other))
  const sections = {
    zoom_state: zoomed.zoom_state,
    policy: zoomed.policy,
    retarget: {
      retargetsOnNavigation: zoomed.zoom_state.type !== 'manual',
      lastRunState: run?.zoomStateType,
      lastRunResolution: run?.resolution,
      lastRunTrigger: run?.trigger,
      lastRunNavigated: run?.navigated,
      lastRunFacesSettled: run?.facesSettled,
      lastRunFaces: run?.relevantFaceCount,
      lastKnownFaces: run?.lastKnownFaceCount,
    },
    viewport: zoomed.viewport,
  }
  const full = Object.entries(sections).map(([name, rows]) => [name, withDashes(rows)])
  return <DebugSections sections={Object.fromEntries(full)} />
}

const withDashes = (rows: Section): Section =>
  Object.fromEntries(Object.entries(rows).map(([label, value]) => [label, value ?? '—']))

function selectZoomed(state: RootState) {
  const image = selectActiveImage(state)
  const zoom = selectZoomState(state)
  const [chosen, applied] = [selectZoomPreset(state), selectEffectiveZoomPreset(state)]
  const lock = selectHotPointLockImageId(state)
  const faces = selectActiveImageFaces(state)
  const allowsHotPoint = selectIsFlagEnabled(state, 'saliencyCloseUps')
  const size = selectZoomContentSize(state)
  const pan = selectZoomPanPosition(state)
  const people = faces?.filter(face => !face.isBackground).length
  return {
    zoom_state: {
      type: zoom.type,
      target: describeZoomTarget(zoom),
      active: selectZoomActive(state),
      preset: chosen === applied ? chosen : `${chosen} (applied ${applied})`,
      availablePresets: selectOfferedZoomPresets(state).join(', '),
      hotPointLockImage: lock ?? 'none',
      lockLive: lock !== null && lock === image?.id,
      zoomMode: zoomModeOf(state),
    },
    policy: {
      saliencyCloseUps: allowsHotPoint,
      imageHasHotPoint: !!image?.hotPoint,
      preferredTarget: describeZoomTarget(defaultZoomTarget(faces, allowsHotPoint && !!image?.hotPoint)),
      mainSubjectFace: selectKeySubjectFace(state)?.id ?? 'none',
      faces: faces ? `${people} of ${faces.length}` : 'loading',
    },
    viewport: {
      relativeX: pan?.relative.x,
      relativeY: pan?.relative.y,
      viewport: size && `${Math.round(size.viewportWidth)} x ${Math.round(size.viewportHeight)}`,
      content: size && `${Math.round(size.contentWidth)} x ${Math.round(size.contentHeight)}`,
    },
  }
}

function describeZoomTarget(target: ZoomState): string {
  if (target.type === 'face') return `face ${target.faceId}`
  if (target.type === 'manual') return `point ${target.x.toFixed(3)}, ${target.y.toFixed(3)}`
  return target.type === 'hotPoint' ? 'hot point' : 'no target (centered)'
}
