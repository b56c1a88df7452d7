import type { Trigger } from '../commands/runCommand.ts'
import { appStore } from '../core/store.ts'
import { arePhotographsCovered } from '../ui/layout/covering.ts'
import { selectActiveModal, selectIsZenModeOpen, showModal } from '../ui/modal/state.ts'
import { transferSelectedFiles } from './transferSelected.ts'

export const shipCommands = {
  SHIP_TO_LIGHTROOM: () => openShip('system_menu'),
  COPY_FILES: (trigger: Trigger) => void transferSelectedFiles('copy', trigger),
  MOVE_FILES: (trigger: Trigger) => void transferSelectedFiles('move', trigger),
}

/** Opens the ship dialog, unless a dialog is open. An open ship dialog keeps what the photographer has filled in. */
export function openShip(trigger: string): void {
  const state = appStore.getState()
  const isFree = !selectActiveModal(state) || selectIsZenModeOpen(state)
  if (isFree && !arePhotographsCovered()) appStore.dispatch(showModal({ type: 'ship', trigger }))
}
