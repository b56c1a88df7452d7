import { nilStyleId } from '../../platform/engine/contract.ts'
import { request } from '../clients/engine/request.ts'
import { idMapOf } from '../core/idMap.ts'
import type { AppStore } from '../core/store.ts'
import { hasAppliedPresetIds, selectDefaultPresetSeed } from './select.ts'
import { noPresetId, preEditActions } from './state.ts'

/**
 * Restores the presets of a project that this machine knows nothing of: those that the engine has kept, or else the
 * first ones. Returns false when the engine does not answer. The project's presets must then not be sent to it.
 */
export async function recallProjectPresets(projectId: string, { dispatch, getState }: AppStore): Promise<boolean> {
  const { data, error } = await request('getChosenStyles', { params: { project: projectId } })
  if (error) return false
  const { primary_style, warm_styles, images } = data
  if (warm_styles)
    dispatch(
      preEditActions.stylesRecalled({
        projectId,
        presetIds: warm_styles.map(({ style_id }) => style_id),
        primaryId: primary_style?.style_id ?? noPresetId,
        own: idMapOf(Object.entries(images).map(([id, style]) => [id, style === nilStyleId ? noPresetId : style])),
      }),
    )
  const seed = selectDefaultPresetSeed(getState())
  if (!hasAppliedPresetIds(getState(), projectId) && seed.presetIds.length)
    dispatch(preEditActions.seedAppliedPresets({ projectId, ...seed }))
  return true
}
