import { rankShownImages } from '../assessments/model/rankImages.ts'
import { profiled } from '../assessments/profile.ts'
import { selectRankingSettings } from '../assessments/select/ranking.ts'
import { placeOf, recordAt, recordOf } from '../core/records.ts'
import type { RootState } from '../core/store.ts'
import { type ImageUpdates, overlayPendingUpdates } from '../images/imageUpdates.ts'
import type { Asset, ImageUpdate } from '../images/model/image.ts'
import { firstPassPlusResultsEqual } from '../images/model/verdict.ts'
import { selectAllImages, selectImagesById, selectSceneGroups } from '../images/select.ts'
import { placesOfScene, selectSceneMembers } from './scenes.ts'

/** Results from the engine that are not in the store yet. Scenes are ranked as if they were. */
type Waiting = Pick<ImageUpdates, 'pending' | 'pendingOfScene'>
type Changes = ReadonlyMap<string, Partial<Asset>>

/** Ranks the images of some scenes again. Returns only the results that have changed. */
export function recomputeFirstPassPlusForScenes(
  state: RootState,
  sceneIds: ReadonlySet<string>,
  changes: Changes,
  waiting: Waiting,
): ImageUpdate[] {
  const { firstPassPlusConfig, firstPassPlusOptions, duplicateGate } = selectRankingSettings(state)
  const images = selectImagesById(state)
  if (!sceneIds.size || !firstPassPlusConfig || !images.ids.length) return []
  return profiled(sceneIds.size, waiting.pending.size, profile => {
    const groups = selectSceneGroups(state)
    const members = selectSceneMembers(state)
    profile.selected()
    const arrivals = new Map<string, string[]>()
    for (const [id, { sceneId }] of changes)
      if (sceneId !== undefined && sceneIds.has(sceneId)) arrivals.set(sceneId, [...(arrivals.get(sceneId) ?? []), id])
    profile.scanned()

    const updates: ImageUpdate[] = []
    for (const sceneId of sceneIds) {
      const places = new Set(placesOfScene(groups, members, sceneId))
      for (const id of [...waiting.pendingOfScene(sceneId), ...(arrivals.get(sceneId) ?? [])]) {
        const place = placeOf(images, id)
        if (place !== undefined) places.add(place)
      }
      // sorted by place, because the order decides between equal scores
      const scene = Array.from(places)
        .sort((a, b) => a - b)
        .map(place => recordAt(images, place)!)
        .map(image => overlayPendingUpdates(image, waiting.pending.get(image.id), changes.get(image.id)))
        .filter(image => image.sceneId === sceneId) // the others are about to leave the scene
      profile.ranks(scene.length)
      const results = rankShownImages(scene, firstPassPlusConfig, firstPassPlusOptions, duplicateGate)
      scene.forEach((image, at) => {
        const firstPassPlusResult = results[at]
        if (!firstPassPlusResultsEqual(image.firstPassPlusResult, firstPassPlusResult))
          updates.push({ id: image.id, attributesToUpdate: { firstPassPlusResult } })
      })
    }
    return updates
  })
}

/** Returns the new results after some images have changed, for every scene that they enter, leave or stay in. */
export function derivedSceneUpdates(state: RootState, changes: Changes, waiting: Waiting): ImageUpdate[] {
  const images = selectImagesById(state)
  const scenes = new Set<string>()
  for (const [id, change] of changes)
    for (const sceneId of [change.sceneId, waiting.pending.get(id)?.sceneId, recordOf(images, id)?.sceneId])
      if (sceneId !== undefined) scenes.add(sceneId)
  return recomputeFirstPassPlusForScenes(state, scenes, changes, waiting)
}

/** Returns the new results for scenes with duplicates: of one group, or of all groups. */
export function stackedSceneUpdates(state: RootState, groupId: string | undefined, waiting: Waiting): ImageUpdate[] {
  const scenes = new Set<string>()
  for (const image of selectAllImages(state)) {
    const { duplicateGroupId, sceneId } = overlayPendingUpdates(image, waiting.pending.get(image.id))
    if (sceneId !== undefined && duplicateGroupId && duplicateGroupId === (groupId ?? duplicateGroupId))
      scenes.add(sceneId)
  }
  return recomputeFirstPassPlusForScenes(state, scenes, new Map(), waiting)
}

/** Returns the new results for the whole project. If ranking is turned off, all results are removed. */
export function allSceneUpdates(state: RootState, waiting: Waiting): ImageUpdate[] {
  if (selectRankingSettings(state).firstPassPlusConfig)
    return recomputeFirstPassPlusForScenes(state, new Set(selectSceneGroups(state).names), new Map(), waiting)
  const updates: ImageUpdate[] = []
  for (const { id, firstPassPlusResult } of selectAllImages(state))
    if (firstPassPlusResult) updates.push({ id, attributesToUpdate: { firstPassPlusResult: undefined } })
  return updates
}
