import type { CommandAction } from '../../commands/model/table.ts'
import type { Trigger } from '../../commands/runCommand.ts'
import { appStore } from '../../core/store.ts'
import { selectCloseUpsPanelOpen } from '../../images/select.ts'
import { setCloseUpsPanelMode, toggleCloseUpsPanel } from '../../viewer/panels.ts'

export const closeUpsCommands: Partial<Record<CommandAction, (trigger: Trigger) => void>> = {
  TOGGLE_FACE_PANEL: trigger => toggleInMode('elements', trigger),
  TOGGLE_PAN_PANEL: trigger => toggleInMode('pan', trigger),
}

export function toggleInMode(mode: 'elements' | 'pan', trigger: string): void {
  toggleCloseUpsPanel(trigger)
  if (selectCloseUpsPanelOpen(appStore.getState())) setCloseUpsPanelMode(mode, 'click')
}
