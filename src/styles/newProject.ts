import { appStore } from '../core/store.ts'
import { selectNewProjectPresetSeed } from './select.ts'
import { preEditActions } from './state.ts'

/** A new shoot begins with the presets that were used last. To be called before its tab opens. */
export function seedProjectPresets(projectId: string, { dispatch, getState } = appStore): void {
  const seed = selectNewProjectPresetSeed(getState())
  if (seed.presetIds.length) dispatch(preEditActions.seedAppliedPresets({ projectId, ...seed }))
}
