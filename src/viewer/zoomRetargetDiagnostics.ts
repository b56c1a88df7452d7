import type { Face } from '../assessments/model/faces.ts'
import { createExternalStore } from '../core/externalStore.ts'
import type { ZoomState } from '../images/viewer.ts'

/** How the zoomed view has chosen its target, for the debug panel. */
interface Run {
  zoomStateType: ZoomState['type']
  resolution: 'kept-face' | 'followed-face' | 'fallback' | 'kept-lock' | 'waiting-for-faces' | 'no-branch'
  trigger: 'image_navigation' | 'adhoc' | null
  navigated: boolean
  facesSettled: boolean
  relevantFaceCount: number | null
  lastKnownFaceCount: number
}

let lastRun: Run | null = null
export const zoomRetargetDiagnostics = createExternalStore({ getSnapshot: () => lastRun })

export function noteRetargeting(
  before: ZoomState,
  target: ZoomState,
  { faces, lastKnown, navigated }: { faces: readonly Face[] | null; lastKnown: readonly Face[]; navigated: boolean },
): void {
  const resolutionOf = (): Run['resolution'] => {
    if (before.type === 'manual') return 'no-branch'
    if (!faces) return 'waiting-for-faces'
    if (before.type === 'face' && target.type === 'face')
      return before.faceId === target.faceId ? 'kept-face' : 'followed-face'
    return before.type === 'hotPoint' && target === before ? 'kept-lock' : 'fallback'
  }
  lastRun = {
    zoomStateType: before.type,
    resolution: resolutionOf(),
    trigger: target === before ? null : navigated ? 'image_navigation' : 'adhoc',
    navigated,
    facesSettled: faces !== null,
    relevantFaceCount: faces?.filter(face => !face.isBackground).length ?? null,
    lastKnownFaceCount: lastKnown.length,
  }
  zoomRetargetDiagnostics.notifySubscribers()
}
