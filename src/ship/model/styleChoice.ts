import type { Profile } from '../../styles/profiles.ts'
import type { ShipFormValues } from './formValues.ts'

/**
 * After a click on one of several. While editing is off none shows as chosen: then the click chooses it, and the
 * photographs open with it, whatever was chosen earlier.
 */
export function chooseStyle({ toggledOn, selectedProfiles }: ShipFormValues['edit'], clicked: Profile): Profile[] {
  if (!toggledOn) return leadWithStyle(selectedProfiles, clicked)
  const others = selectedProfiles.filter(({ id }) => id !== clicked.id)
  return others.length === selectedProfiles.length ? [...selectedProfiles, clicked] : others
}

/** The photographs open with the first. */
export const leadWithStyle = (chosen: readonly Profile[], first: Profile): Profile[] => [
  first,
  ...chosen.filter(({ id }) => id !== first.id),
]
