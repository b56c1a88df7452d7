import type { Profile } from '../../styles/profiles.ts'
import { noPresetId } from '../../styles/state.ts'
import type { ShipFormValues } from './formValues.ts'

type Edit = ShipFormValues['edit']

/**
 * After a click on one of several. While editing is off none shows as chosen: then the click chooses it, and the
 * photographs open with it, whatever was chosen earlier.
 */
export function chooseStyle(edit: Edit, clicked: Profile): Partial<Edit> {
  const { toggledOn, selectedProfiles } = edit
  if (!toggledOn) return leadWithStyle(edit, clicked)
  const others = selectedProfiles.filter(({ id }) => id !== clicked.id)
  return { selectedProfiles: others.length === selectedProfiles.length ? [...selectedProfiles, clicked] : others }
}

/** All photographs open with this one. */
export const leadWithStyle = ({ selectedProfiles }: Edit, first: Profile): Partial<Edit> =>
  chooseForAll([first, ...selectedProfiles.filter(({ id }) => id !== first.id)])
export const chooseForAll = (selectedProfiles: Profile[]): Partial<Edit> => ({
  selectedProfiles,
  ownPresetIds: undefined,
})

/** Each photograph opens as it is shown, as long as nobody takes away a style that some are shown in. */
export const keepsOwnPresets = ({ ownPresetIds, selectedProfiles }: Edit): boolean =>
  !!ownPresetIds?.every(id => id === noPresetId || selectedProfiles.some(profile => profile.id === id))

/** The one that all photographs open with, if there is one. */
export function mainPresetId(edit: Edit): string | undefined {
  if (!keepsOwnPresets(edit)) return edit.selectedProfiles[0]?.id
  return edit.ownPresetIds!.length === 1 ? edit.ownPresetIds![0] : undefined
}
