interface Situation {
  /** The flags "automaticStyleCreation" and "explicitOptOutAiPresetCreation". */
  apcEnabled: boolean
  explicitOptOutAiPresetCreationEnabled: boolean
  hasLightroomClassicInstalled: boolean
  hasEverCreatedPersonalPreset: 'loading' | 'yes' | 'no' | 'uncertain'
  projectCountIncludingNew: number
  /** In the catalogs, for training. */
  totalAvailableImages: number
  minImages: number
  hasSeenAscOnboardingVideo: boolean
  hasSeenNewUserEditOptOutVideo: boolean
  hasSeenExperiencedUserEditOptOutVideo: boolean
  userAccountAgeInDays?: number | null
  demoModeEnabled: boolean
}

/** Who starts a third shoot with edited photographs in a catalog is told that a preset of their own can be trained. */
export function shouldShowEditOptOutVideo(now: Situation) {
  const isEligible =
    !now.demoModeEnabled &&
    now.apcEnabled &&
    now.explicitOptOutAiPresetCreationEnabled &&
    !now.hasSeenAscOnboardingVideo &&
    !now.hasSeenNewUserEditOptOutVideo &&
    !now.hasSeenExperiencedUserEditOptOutVideo &&
    now.hasLightroomClassicInstalled &&
    now.hasEverCreatedPersonalPreset === 'no' &&
    now.totalAvailableImages >= now.minImages &&
    now.projectCountIncludingNew >= 3
  const isNewUser = (now.userAccountAgeInDays || 0) < 30
  return { isEligibleExperiencedUser: isEligible && !isNewUser, isEligibleNewUser: isEligible && isNewUser }
}
