import type { Profile } from '../../styles/profiles.ts'
import type { ShipFormValues } from './formValues.ts'

/** After a click on one of several. While editing is off none shows as chosen, so that the click chooses it. */
export function chooseStyle({ toggledOn, selectedProfiles }: ShipFormValues['edit'], clicked: Profile): Profile[] {
  const others = selectedProfiles.filter(({ id }) => id !== clicked.id)
  if (others.length === selectedProfiles.length) return [...selectedProfiles, clicked]
  return toggledOn ? others : selectedProfiles
}

/** The photographs open with the first. */
export const leadWithStyle = (chosen: readonly Profile[], first: Profile): Profile[] => [
  first,
  ...chosen.filter(({ id }) => id !== first.id),
]
