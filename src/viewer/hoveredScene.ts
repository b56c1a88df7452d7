import { useSyncExternalStore } from 'react'
import { appHistory } from '../core/appHistory.ts'
import { createExternalStore } from '../core/externalStore.ts'

/** The scene under the pointer. Lists outline all its thumbnails together. */
let hoveredSceneId: string | null = null
const hoveredScene = createExternalStore({ getSnapshot: () => hoveredSceneId })

export function setHoveredSceneId(sceneId: string | null): void {
  clearTimeout(resting)
  if (sceneId === hoveredSceneId) return
  hoveredSceneId = sceneId
  hoveredScene.notifySubscribers()
}

/** Sets the scene only when the pointer rests, for places that the pointer often just passes. */
export function expectHoveredScene(sceneId: string | null): void {
  clearTimeout(resting)
  resting = setTimeout(setHoveredSceneId, REST_MS, sceneId)
}
const REST_MS = 100
let resting: ReturnType<typeof setTimeout> | undefined

/** A view that closes gets no event that the pointer has left it. */
appHistory.subscribe(() => setHoveredSceneId(null))

export const useHoveredScene = () => ({
  hoveredSceneId: useSyncExternalStore(hoveredScene.subscribe, hoveredScene.getSnapshot),
  setHoveredSceneId,
})
