import { useSyncExternalStore } from 'react'
import { appHistory } from '../core/appHistory.ts'
import { createExternalStore } from '../core/externalStore.ts'

/** All thumbnails of the scene under the pointer are outlined together: whatever names a scene sets it, lists draw it. */
let hoveredSceneId: string | null = null
const hoveredScene = createExternalStore({ getSnapshot: () => hoveredSceneId })

export function setHoveredSceneId(sceneId: string | null): void {
  hoveredSceneId = sceneId
  hoveredScene.notifySubscribers()
}
/** The pointer leaves nothing when its view goes. */
appHistory.subscribe(() => setHoveredSceneId(null))

export const useHoveredScene = () => ({
  hoveredSceneId: useSyncExternalStore(hoveredScene.subscribe, hoveredScene.getSnapshot),
  setHoveredSceneId,
})
