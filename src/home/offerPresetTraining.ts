/*
 * Decides whether a video about personal AI presets is due for a new shoot, and if so arms it for
 * the path of that shoot. Flags, account, profiles, projects and the count of catalog images are
 * gathered into one plain object, which shouldShowEditOptOutVideo judges. A helper for developers
 * uses the same object: it first changes the state so that most conditions hold, then returns the
 * verdict with the conditions behind it.
 */
import { isFeatureEnabled } from '../clients/flags/flags.ts'
import { selectDaysSinceSignUp, selectUser } from '../clients/signIn/select.ts'
import { fetchUserSuccess } from '../clients/signIn/state.ts'
import { debugTools } from '../core/actionLog.ts'
import { appStore } from '../core/store.ts'
import { selectDemoModeEnabled } from '../preferences/select.ts'
import { preferencesActions } from '../preferences/state.ts'
import { selectProjectsMap } from '../projects/select.ts'
import { selectShipToVersion } from '../ship/select.ts'
import { updateInstalledPhotoApplications } from '../ship/state.ts'
import { profilesActions } from '../styles/profilesState.ts'
import { automaticCreationMinImages } from '../styles/remembered.ts'
import { minimumImages } from '../training/automatic/minimums.ts'
import { catalogListStore } from '../training/catalogs/catalogList.ts'
import { shouldShowEditOptOutVideo } from './model/editOptOutVideo.ts'

/** Returns what decides whether the video about personal AI presets is shown with a new shoot from `path`. */
function situation(path: string) {
  const state = appStore.getState()
  const { profiles } = state
  // Leaves out the new shoot, which may be in the store already or not, and adds it once below.
  // With two other shoots the count is 3 either way.
  const others = Object.values(selectProjectsMap(state)).filter(project => project.path !== path)
  return {
    apcEnabled: isFeatureEnabled('automaticStyleCreation'),
    explicitOptOutAiPresetCreationEnabled: isFeatureEnabled('explicitOptOutAiPresetCreation'),
    hasLightroomClassicInstalled: !!selectShipToVersion(state, 'lightroomClassic'),
    hasEverCreatedPersonalPreset: profiles.hasEverCreatedPersonalProfile,
    projectCountIncludingNew: others.length + 1,
    totalAvailableImages: catalogListStore.getSnapshot().totalAvailable,
    minImages: minimumImages().colour,
    hasSeenAscOnboardingVideo: profiles.hasSeenAscOnboardingVideo,
    hasSeenNewUserEditOptOutVideo: profiles.hasSeenNewUserEditOptOutVideo,
    hasSeenExperiencedUserEditOptOutVideo: profiles.hasSeenExperiencedUserEditOptOutVideo,
    userAccountAgeInDays: selectDaysSinceSignUp(state),
    demoModeEnabled: isFeatureEnabled('demoMode') && selectDemoModeEnabled(state),
  }
}

/** Prepares the video about personal AI presets for a new shoot, if this photographer should see it. */
export function offerPresetTraining(path: string): void {
  const { isEligibleNewUser, isEligibleExperiencedUser } = shouldShowEditOptOutVideo(situation(path))
  if (!isEligibleNewUser && !isEligibleExperiencedUser) return
  appStore.dispatch(profilesActions.setEditOptOutVideoArmedProjectPath(path))
  // Exactly one of the two is true at this point, so testing one is enough to choose the video.
  appStore.dispatch(
    isEligibleExperiencedUser
      ? profilesActions.setShouldShowExperiencedUserEditOptOutVideo(true)
      : profilesActions.setShouldShowNewUserEditOptOutVideo(true),
  )
}

/**
 * Account ages in days, one on each side of the limit of 30 that separates new from experienced
 * users.
 */
const accountAges = { new: 3, experienced: 60 }

/**
 * Makes the next shoot show the video, if two shoots exist already. For the developer console; it prints the
 * conditions.
 */
export function prepareEditOptOutVideo(variant: keyof typeof accountAges = 'new', { realTraining = false } = {}) {
  const { dispatch, getState } = appStore
  const user = selectUser(getState())
  // Types do not protect a call from the console, so the name is checked at run time.
  // Object.hasOwn also rejects inherited names such as "toString".
  if (!Object.hasOwn(accountAges, variant)) return console.log('Valid variants: "new", "experienced"')
  // Like the check above, this comes before the first change, so a rejected call leaves the state
  // as it was.
  if (!user) return 'Cannot stage: no user is loaded, so the account age cannot be set. Log in first.'
  if (realTraining) automaticCreationMinImages.clear()
  else automaticCreationMinImages.set(0)
  debugTools.hasEverCreatedPersonalAiPreset = 'no'
  // The video requires the answer "no" here and that none of the three videos below was seen. A
  // single one left at another value would rule it out.
  dispatch(profilesActions.setHasEverCreatedPersonalProfile('no'))
  dispatch(profilesActions.setHasSeenAscOnboardingVideo(false))
  dispatch(profilesActions.setHasSeenNewUserEditOptOutVideo(false))
  dispatch(profilesActions.setHasSeenExperiencedUserEditOptOutVideo(false))
  // A made-up installation, so that the condition can hold on a computer without the application.
  // It takes the place of an entry with the same key, while the other applications are kept.
  const lightroomClassic = {
    id: 'lightroomClassic',
    fileName: 'Adobe Lightroom Classic',
    version: '14.0',
    path: '/Applications/Adobe Lightroom Classic/Adobe Lightroom Classic.app',
  }
  const installed = getState().thirdParty.installedPhotoApplicationsAndVersions
  dispatch(
    updateInstalledPhotoApplications({ installedPhotoApplicationsAndVersions: { ...installed, lightroomClassic } }),
  )
  // The action is a toggle, so it must run only while demo mode is on.
  if (selectDemoModeEnabled(getState())) dispatch(preferencesActions.toggleDemoMode())
  // One day has 86,400,000 ms, so "new" puts the sign-up 3 days back and "experienced" 60.
  const since = new Date(Date.now() - accountAges[variant] * 86_400_000).toISOString()
  dispatch(fetchUserSuccess({ ...user, 'inserted-at': since }, { isRecalled: true }))
  // There is no new shoot yet, so the path is empty and the existing projects count as the others.
  const { minImages, ...others } = situation('')
  // the images in catalogs have not been counted yet
  const conditions = { ...others, minImages, totalAvailableImages: minImages }
  const { isEligibleNewUser, isEligibleExperiencedUser } = shouldShowEditOptOutVideo(conditions)
  // The count includes the shoot to come: a count of 2 means that one exists, which is one too
  // few.
  const existing = conditions.projectCountIncludingNew - 1
  // Names only conditions that the steps above do not arrange: the two flags and the number of
  // shoots.
  const reasons = [
    ...(conditions.apcEnabled ? [] : ['the flag "automaticStyleCreation" is off']),
    ...(conditions.explicitOptOutAiPresetCreationEnabled ? [] : ['the flag "explicitOptOutAiPresetCreation" is off']),
    ...(existing < 2 ? [`only ${existing} existing project(s) — the video shows from project 3 on`] : []),
  ]
  const isEligible = isEligibleNewUser || isEligibleExperiencedUser
  const shown = isEligibleExperiencedUser ? 'experienced' : 'new-user'
  return {
    result: isEligible
      ? `Edit opt-out video should play on the next project creation (${shown} video).`
      : `Not eligible: ${reasons.join('; ')}`,
    ...(realTraining && { warnings }),
    conditions,
  }
}
/**
 * Returned only with `realTraining`. The function can use this constant although it is declared
 * later, because it reads it only when called, after the module has loaded.
 */
const warnings = [
  'The catalogs may hold fewer edited images than training needs: then the video does not play.',
  'dt.hasEverCreatedPersonalAiPreset stays "no" until the page is reloaded: delete it once training has succeeded.',
]
