import { isFeatureEnabled } from '../clients/flags/flags.ts'
import { selectDaysSinceSignUp } from '../clients/signIn/select.ts'
import { appStore } from '../core/store.ts'
import { selectDemoModeEnabled } from '../preferences/select.ts'
import { selectProjectsMap } from '../projects/select.ts'
import { selectShipToVersion } from '../ship/select.ts'
import { profilesActions } from '../styles/state.ts'
import { minimumImages } from '../training/automatic/minimums.ts'
import { catalogListStore } from '../training/catalogs/catalogList.ts'
import { shouldShowEditOptOutVideo } from './model/editOptOutVideo.ts'

/** A shoot is being made of a folder: for some the film about AI presets of one's own will come with it. */
export function offerPresetTraining(path: string): void {
  const state = appStore.getState()
  const { profiles } = state
  const others = Object.values(selectProjectsMap(state)).filter(project => project.path !== path)
  const { isEligibleNewUser, isEligibleExperiencedUser } = shouldShowEditOptOutVideo({
    ...profiles,
    apcEnabled: isFeatureEnabled('automaticStyleCreation'),
    explicitOptOutAiPresetCreationEnabled: isFeatureEnabled('explicitOptOutAiPresetCreation'),
    hasLightroomClassicInstalled: !!selectShipToVersion(state, 'lightroomClassic'),
    hasEverCreatedPersonalPreset: profiles.hasEverCreatedPersonalProfile,
    projectCountIncludingNew: others.length + 1,
    totalAvailableImages: catalogListStore.getSnapshot().totalAvailable,
    minImages: minimumImages().colour,
    userAccountAgeInDays: selectDaysSinceSignUp(state),
    demoModeEnabled: isFeatureEnabled('demoMode') && selectDemoModeEnabled(state),
  })
  if (!isEligibleNewUser && !isEligibleExperiencedUser) return
  appStore.dispatch(profilesActions.setEditOptOutVideoArmedProjectPath(path))
  appStore.dispatch(
    isEligibleExperiencedUser
      ? profilesActions.setShouldShowExperiencedUserEditOptOutVideo(true)
      : profilesActions.setShouldShowNewUserEditOptOutVideo(true),
  )
}
