import { track } from '../analytics/events/track.ts'
import type { CommandAction } from '../commands/model/table.ts'
import type { Trigger } from '../commands/runCommand.ts'
import { finishNow } from '../core/afterPaint.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { visibleSelectedImages } from '../filters/selection.ts'
import { selectActiveImageId } from '../images/select.ts'
import {
  selectActiveImageIsNonRaw,
  selectActiveProjectAppliedPresetIds,
  selectProjectActiveStyleId,
  selectStyleIdForImageOrNone,
} from './select.ts'
import { preEditActions } from './state.ts'

/** Returns the photograph whose preset the keys change. Only RAW files take a preset. */
function target(state: RootState) {
  const assetId = selectActiveImageId(state)
  const projectId = state.projects.activeProjectId
  const isOn = state.preEdit.settings.enabled && selectIsFlagEnabled(state, 'prototypePreEditPanel')
  if (!isOn || assetId === null || projectId === null || selectActiveImageIsNonRaw(state)) return
  return { assetId, projectId, projectDefaultPresetId: selectProjectActiveStyleId(state, projectId) }
}

const cycle = (direction: 'forward' | 'back') => () => {
  finishNow() // the next photograph may already be on screen
  const state = appStore.getState()
  const changed = target(state)
  if (!changed || !selectActiveProjectAppliedPresetIds(state).length) return
  const selectedAssetIds = visibleSelectedImages(state).map(({ id }) => id)
  appStore.dispatch(preEditActions.cycleActivePreset({ ...changed, direction, selectedAssetIds }))
  trackPresetChange(changed, { direction, target_count: Math.max(1, selectedAssetIds.length) })
}

let compared: ReturnType<typeof target>

/** Holding the key compares: it is sent again on release, for the photograph that was active when it was pressed. */
function toggle(_: Trigger, payload?: unknown): void {
  finishNow()
  const changed = payload === 'release' ? compared : target(appStore.getState())
  compared = changed
  if (!changed) return
  appStore.dispatch(preEditActions.toggleNoPreset(changed))
  trackPresetChange(changed, { target_count: 1 })
}

function trackPresetChange(
  { assetId, projectId }: { assetId: string; projectId: string },
  details: { direction?: 'forward' | 'back'; target_count: number },
): void {
  track('pre_edit_active_preset_changed', {
    style_id: selectStyleIdForImageOrNone(appStore.getState(), assetId) ?? null,
    trigger: 'key_press',
    project_id: projectId,
    image_id: assetId,
    ...details,
  })
}

export const presetCommands: Partial<Record<CommandAction, (trigger: Trigger, payload?: unknown) => void>> = {
  CYCLE_APPLIED_PRESET_FORWARD: cycle('forward'),
  CYCLE_APPLIED_PRESET_BACK: cycle('back'),
  TOGGLE_PRE_EDIT_NO_PRESET: toggle,
}
