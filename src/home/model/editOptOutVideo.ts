interface Situation {
  /** Whether the feature flag "automaticStyleCreation" is on. */
  apcEnabled: boolean
  explicitOptOutAiPresetCreationEnabled: boolean
  hasLightroomClassicInstalled: boolean
  hasEverCreatedPersonalPreset: 'loading' | 'yes' | 'no' | 'uncertain'
  projectCountIncludingNew: number
  /** The photographs in the catalogs that can be used for training. */
  totalAvailableImages: number
  minImages: number
  hasSeenAscOnboardingVideo: boolean
  hasSeenNewUserEditOptOutVideo: boolean
  hasSeenExperiencedUserEditOptOutVideo: boolean
  userAccountAgeInDays?: number | null
  demoModeEnabled: boolean
}

/**
 * Decides whether to show the video about personal AI presets: to photographers who create at least their third shoot
 * and have edited photographs in a catalog.
 */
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
