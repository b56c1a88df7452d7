/*
 * Starts from a situation in which the video for experienced users is due, changes at most one
 * condition per case and checks which of the two videos results, if any.
 */
import { expect, test } from 'vitest'
import { shouldShowEditOptOutVideo } from './editOptOutVideo.ts'

/**
 * Sits exactly on three limits: 3 projects, 1500 of 1500 images and an account age of 30 days. One
 * less in any of them changes the result.
 */
const experienced = {
  apcEnabled: true,
  explicitOptOutAiPresetCreationEnabled: true,
  hasLightroomClassicInstalled: true,
  hasEverCreatedPersonalPreset: 'no',
  projectCountIncludingNew: 3,
  totalAvailableImages: 1500,
  minImages: 1500,
  hasSeenAscOnboardingVideo: false,
  hasSeenNewUserEditOptOutVideo: false,
  hasSeenExperiencedUserEditOptOutVideo: false,
  userAccountAgeInDays: 30,
  demoModeEnabled: false,
} as const

test.each([
  ['a month after signing up', {}, 'experienced'],
  ['a day earlier', { userAccountAgeInDays: 29 }, 'new'],
  ['when the age of the account is unknown', { userAccountAgeInDays: null }, 'new'],
  ['with one image too few', { totalAvailableImages: 1499 }, 'none'],
  ['for the second shoot', { projectCountIncludingNew: 2 }, 'none'],
  ['before it is known whether there is a preset', { hasEverCreatedPersonalPreset: 'loading' }, 'none'],
  ['after it was seen', { hasSeenNewUserEditOptOutVideo: true }, 'none'],
  ['in demo mode', { demoModeEnabled: true }, 'none'],
] as const)('%s', (_, change, video) => {
  // For "none" both are false; the two are not true together in any case.
  expect(shouldShowEditOptOutVideo({ ...experienced, ...change })).toEqual({
    isEligibleExperiencedUser: video === 'experienced',
    isEligibleNewUser: video === 'new',
  })
})
