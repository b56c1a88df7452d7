import type { CommandAction } from '../../commands/model/table.ts'
import type { Trigger } from '../../commands/runCommand.ts'
import { setCloseUpsPanelMode, toggleCloseUpsPanel } from '../../viewer/panels.ts'

export const closeUpsCommands: Partial<Record<CommandAction, (trigger: Trigger) => void>> = {
  TOGGLE_FACE_PANEL: trigger => toggleInMode('elements', trigger),
  TOGGLE_PAN_PANEL: trigger => toggleInMode('pan', trigger),
}

function toggleInMode(mode: 'elements' | 'pan', trigger: Trigger): void {
  toggleCloseUpsPanel(trigger)
  setCloseUpsPanelMode(mode, 'click')
}
