import type { DuplicateGroupInfo } from '../../assessments/select/stacks.ts'
import { request } from '../../clients/engine/request.ts'
import type { RequestError } from '../../clients/engine/result.ts'
import { appStore } from '../../core/store.ts'
import { derivedSceneUpdates } from '../../filters/rerank.ts'
import type { Asset } from '../../images/model/image.ts'
import { setSelectedImageIds } from '../../images/viewer.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'

/** Another photograph stands for its group. Nothing changes before the engine has it. */
export async function changePrimary(
  project: string,
  { groupId, primaryAssetId, memberAssetIds }: DuplicateGroupInfo,
  newPrimaryId: string,
): Promise<RequestError | undefined> {
  const { error } = await request('setDuplicatePrimary', {
    params: { project, group: groupId },
    body: { data: { type: 'duplicate_group', id: groupId, attributes: { asset_id: newPrimaryId } } },
  })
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

  const { activeImageId, selectedImageIds } = state.viewer
  // first: a photograph that leaves the list takes the others out of the selection
  if (activeImageId === primaryAssetId && selectedImageIds.length > 1)
    appStore.dispatch(
      setSelectedImageIds({
        value: selectedImageIds.map(id => (id === primaryAssetId ? newPrimaryId : id)),
        trigger: 'click',
      }),
    )
  imageUpdates.applyNow(Array.from(ids, id => ({ id, attributesToUpdate: { ...changes.get(id), ...ranks.get(id) } })))
  return undefined
}
