import { useSyncExternalStore } from 'react'
import { appHistory } from '../core/appHistory.ts'
import { createExternalStore } from '../core/externalStore.ts'

/** All thumbnails of the scene under the pointer are outlined together: whatever names a scene sets it, lists draw it. */
let hoveredSceneId: string | null = null
const hoveredScene = createExternalStore({ getSnapshot: () => hoveredSceneId })

export function setHoveredSceneId(sceneId: string | null): void {
  clearTimeout(resting)
  if (sceneId === hoveredSceneId) return
  hoveredSceneId = sceneId
  hoveredScene.notifySubscribers()
}

/** The same where the pointer often only passes: it has to rest. */
export function expectHoveredScene(sceneId: string | null): void {
  clearTimeout(resting)
  resting = setTimeout(setHoveredSceneId, REST_MS, sceneId)
}
const REST_MS = 100
let resting: ReturnType<typeof setTimeout> | undefined

/** The pointer leaves nothing when its view goes. */
appHistory.subscribe(() => setHoveredSceneId(null))

export const useHoveredScene = () => ({
  hoveredSceneId: useSyncExternalStore(hoveredScene.subscribe, hoveredScene.getSnapshot),
  setHoveredSceneId,
})
