import { appStore } from '../core/store.ts'
import { selectNewProjectPresetSeed } from './select.ts'
import { preEditActions } from './state.ts'

/** Gives a new shoot the presets that were used last. Call it before the shoot's tab opens. */
export function seedProjectPresets(projectId: string, { dispatch, getState } = appStore): void {
  const seed = selectNewProjectPresetSeed(getState())
  if (seed.presetIds.length) dispatch(preEditActions.seedAppliedPresets({ projectId, ...seed }))
}
