import type { DuplicateGroupInfo } from '../../assessments/select/stacks.ts'
import { request } from '../../clients/engine/request.ts'
import type { RequestError } from '../../clients/engine/result.ts'
import { appStore } from '../../core/store.ts'
import { derivedSceneUpdates } from '../../filters/rerank.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectImage } from '../../images/select.ts'
import { showImage } from '../../viewer/moves.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'

/** Makes another photograph the primary of its group. The view changes only when the engine has confirmed it. */
export async function changePrimary(
  project: string,
  { groupId, primaryAssetId, memberAssetIds }: DuplicateGroupInfo,
  newPrimaryId: string,
): Promise<RequestError | undefined> {
  const { error } = await request('setDuplicatePrimary', {
    params: { project, group: groupId },
    body: { data: { type: 'duplicate_group', id: groupId, attributes: { asset_id: newPrimaryId } } },
  })
  imageUpdates.flush() // the engine reports the change before it answers, and the new ranks wait there
  const state = appStore.getState()
  if (error || state.images.projectId !== project) return error

  const changes = new Map<string, Partial<Asset>>([
    [primaryAssetId, { isDuplicatePrimary: false, duplicateMemberAssetIds: undefined, firstPassPlusResult: undefined }],
    [newPrimaryId, { isDuplicatePrimary: true, duplicateMemberAssetIds: [...memberAssetIds] }],
  ])
  const ranks = new Map(
    derivedSceneUpdates(state, changes, imageUpdates).map(({ id, attributesToUpdate }) => [id, attributesToUpdate]),
  )
  const ids = new Set([...changes.keys(), ...ranks.keys()])

  imageUpdates.applyNow(Array.from(ids, id => ({ id, attributesToUpdate: { ...changes.get(id), ...ranks.get(id) } })))
  const { activeImageId, selectedImageIds } = state.viewer
  const newPrimary = selectImage(appStore.getState(), newPrimaryId)
  if (activeImageId === primaryAssetId && newPrimary)
    showImage(
      newPrimary,
      'click',
      'adhoc',
      selectedImageIds.map(id => (id === primaryAssetId ? newPrimaryId : id)),
    )
  return undefined
}
