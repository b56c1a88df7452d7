import type { Profile } from '../../styles/profiles.ts'
import { noPresetId } from '../../styles/state.ts'
import type { ShipFormValues } from './formValues.ts'
import { type EditingProgramId, isPluginShipProgram } from './programs.ts'

type Edit = ShipFormValues['edit']

/**
 * Returns the choice after a click on one of several styles. While editing is off, none appears chosen: the click then
 * chooses this style, and the photographs open with it, whatever was chosen earlier.
 */
export function chooseStyle(edit: Edit, clicked: Profile): Partial<Edit> {
  const { toggledOn, selectedProfiles } = edit
  if (!toggledOn) return leadWithStyle(edit, clicked)
  const others = selectedProfiles.filter(({ id }) => id !== clicked.id)
  return { selectedProfiles: others.length === selectedProfiles.length ? [...selectedProfiles, clicked] : others }
}

/** Makes all photographs open with this style. */
export const leadWithStyle = ({ selectedProfiles }: Edit, first: Profile): Partial<Edit> =>
  chooseForAll([first, ...selectedProfiles.filter(({ id }) => id !== first.id)])
export const chooseForAll = (selectedProfiles: Profile[]): Partial<Edit> => ({
  selectedProfiles,
  ownPresetIds: undefined,
})

/** Whether each photograph opens in its own style. This ends when a style that some of them have is removed. */
export const keepsOwnPresets = ({ ownPresetIds, selectedProfiles }: Edit): boolean =>
  !!ownPresetIds?.every(id => id === noPresetId || selectedProfiles.some(profile => profile.id === id))

/** Returns the style that all photographs open with, if there is one. */
export function mainPresetId(edit: Edit): string | undefined {
  if (!keepsOwnPresets(edit)) return edit.selectedProfiles[0]?.id
  return edit.ownPresetIds!.length === 1 ? edit.ownPresetIds![0] : undefined
}

/**
 * Returns the chosen styles that the program needs. If it accepts no snapshots, these are the photographs' own. There is
 * always one: editing also takes away earlier styles.
 */
export function stylesFor(
  program: EditingProgramId,
  chosen: readonly Profile[],
  ownPresets: ReadonlyMap<string, string> | undefined,
): readonly Profile[] {
  if (!ownPresets || isPluginShipProgram(program)) return chosen
  const opened = new Set(ownPresets.values())
  const own = chosen.filter(({ id }) => opened.has(id))
  return own.length ? own : chosen.slice(0, 1)
}
