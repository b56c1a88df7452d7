import { persistedFlag, persistedJson, persistedNumber } from '../core/persistedValue.ts'

/** The numbers of images that a style needs. The first three are the same on every machine, whatever was stored. */
export const starterProfileMinImages = fixed('starter-profile-min-images', 2500)
export const standardProfileMinImages = fixed('standard-profile-min-images', 6000)
export const masterProfileMinImages = fixed('master-profile-min-images', 15_000)
export const automaticCreationMinImages = persistedNumber('automatic-profile-creation-min-images', 1500).prime()
export const automaticCreationMinImagesBw = persistedNumber('automatic-profile-creation-min-images-bw', 750).prime()
export const automaticCreationMaxImages = persistedNumber('automatic-profile-creation-max-images', 20_000).prime()

export const suppressProfilesDeleteModal = persistedFlag('suppress-profiles-delete-modal')

// Keyed by style id.
export const profileImageCounts = persistedJson<Record<string, number>>('profile-image-counts', {})
export const failedProfilesWithToastShown = persistedJson<Record<string, boolean>>(
  'failed-profiles-with-toast-shown',
  {},
)

function fixed(key: string, value: number) {
  const stored = persistedNumber(key, value)
  stored.set(value)
  return stored
}
