/*
 * Answers questions about shipping from the store: which editing programs are installed, with what
 * version and path, and whether another shoot is still being shipped. Version and path go through
 * one lookup, which picks the newest Capture One when several are there.
 */
import type { RootState } from '../core/store.ts'
import { selectProjectById } from '../projects/select.ts'
import type { ShipTransactionSnapshot } from './model/operations.ts'
import type { EditingProgramId } from './model/programs.ts'
import { isShipUnfinished } from './model/screens.ts'

export const selectIsLightroomInstalled = ({ thirdParty }: RootState): boolean =>
  ['lightroomClassic', 'lightroomCC'].some(id => thirdParty.installedPhotoApplicationsAndVersions[id]?.version)

/** Returns another shoot whose shipment must finish first, because only one can run. Ignores the shoot `here`. */
export function selectProjectStillShipping(state: RootState, ship: ShipTransactionSnapshot | undefined, here?: string) {
  if (!ship || ship.projectId === here || !isShipUnfinished(ship)) return undefined
  return selectProjectById(state, ship.projectId)
}

const selectInstalledPhotoApplications = ({ thirdParty }: RootState) => thirdParty.installedPhotoApplicationsAndVersions

/** Returns the newest version first. */
const captureOneIds = (installed: Readonly<Record<string, unknown>>): string[] => {
  // Compares the endings as numbers, so `captureOne16` comes before `captureOne9`, which sorting
  // as text would reverse.
  const versionOf = (id: string) => Number(id.slice('captureOne'.length))
  return Object.keys(installed)
    .filter(id => id.startsWith('captureOne'))
    .sort((a, b) => versionOf(b) - versionOf(a))
}

/**
 * Capture One has one entry for each version, so its program id cannot be used as the key. Returns
 * undefined when the program is not installed.
 */
function selectInstalledProgram(state: RootState, program: EditingProgramId) {
  const installed = selectInstalledPhotoApplications(state)
  return installed[program === 'captureOne' ? (captureOneIds(installed)[0] ?? '') : program]
}
export const selectShipToVersion = (state: RootState, program: EditingProgramId): string | undefined =>
  selectInstalledProgram(state, program)?.version
/**
 * Empty when the program was not found, where `selectShipToVersion` gives undefined.
 */
export const getEditingProgramPath = (state: RootState, program: EditingProgramId): string =>
  selectInstalledProgram(state, program)?.path ?? ''
export const selectCustomEditingProgramPath = ({ thirdParty }: RootState, program: EditingProgramId) =>
  thirdParty.customEditingProgramPaths[program]
