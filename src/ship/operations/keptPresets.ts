import { readAssets } from '../../clients/engine/assets.ts'
import { getById } from '../../core/idMap.ts'
import { appStore } from '../../core/store.ts'
import { selectAppliedPresetIds, selectAssetStylesForProject, selectProjectActiveStyleId } from '../../styles/select.ts'
import { noPresetId, preEditActions } from '../../styles/state.ts'
import type { ShipFile } from '../model/operations.ts'

/** Which preset each photograph has, by its name without extension: in another shoot it gets another id. */
export type PresetsByName = ReadonlyMap<string, string>

export function presetsOf(projectId: string, files: readonly ShipFile[]): PresetsByName {
  const { path } = tessaryApi.fileHelper
  const state = appStore.getState()
  const own = selectAssetStylesForProject(state, projectId)
  const ofProject = selectProjectActiveStyleId(state, projectId)
  return new Map(files.map(file => [path.parse(file.path).name, getById(own, file.id) ?? ofProject]))
}

/** Photographs that have become a shoot of their own keep their presets. */
export async function keepPresets(projectId: string, presets: PresetsByName): Promise<void> {
  const { path } = tessaryApi.fileHelper
  const { dispatch, getState } = appStore
  const ofProject = selectProjectActiveStyleId(getState(), projectId)
  if (presets.values().every(styleId => styleId === ofProject)) return
  const { data } = await readAssets(projectId)
  const byPreset = Map.groupBy(data?.data ?? [], ({ attributes }) => presets.get(path.basename(attributes.path)))
  for (const [styleId, images] of byPreset) {
    if (!styleId || styleId === ofProject) continue
    if (styleId !== noPresetId && !selectAppliedPresetIds(getState(), projectId).includes(styleId))
      dispatch(preEditActions.addToApplied({ projectId, styleId }))
    const selectedAssetIds = images.map(({ id }) => id)
    dispatch(preEditActions.setActivePreset({ projectId, styleId, assetId: selectedAssetIds[0]!, selectedAssetIds }))
  }
}
