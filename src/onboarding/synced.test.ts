/*
 * Plays two machines with one account against a test cloud, to check that the tutorial status and
 * the checklist travel between them. Each machine is a fresh copy of the application's modules
 * with its own storage, so only the cloud can carry anything over.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startCloudForPage } from '../clients/cloud/testing.ts'

let cloud: Awaited<ReturnType<typeof startCloudForPage>>
beforeAll(async () => {
  cloud = await startCloudForPage()
})
afterAll(() => cloud.end())

/** Starts the application on a new machine. */
async function startElsewhere(token: string) {
  // An empty storage hides what the previous machine has saved.
  vi.stubGlobal('localStorage', new (localStorage.constructor as new () => Storage)())
  // Has to come before the imports: they then load new modules that share one new store.
  vi.resetModules()
  const { appStore } = await import('../app/store.ts')
  const { authTokenStore } = await import('../clients/signIn/tokens.ts')
  const { fetchUser } = await import('../clients/signIn/account.ts')
  const { cloudApi } = await import('../clients/cloud/api.ts')
  const { settingsSyncWorkflow } = await import('../preferences/workflows/settingsSync.ts')
  const { syncedOnboarding } = await import('./synced.ts')
  const { setOnboardingStatus } = await import('./state.ts')
  const { checklistActions } = await import('./checklist/state.ts')
  authTokenStore.setToken(token)
  // Started before the user is fetched, so that the sync is in place when the account's
  // preferences arrive.
  settingsSyncWorkflow(appStore, syncedOnboarding)
  await fetchUser(appStore.dispatch)
  return {
    known: () => {
      const { onboarding, onboardingChecklist } = appStore.getState()
      return { status: onboarding.status, tasks: Object.keys(onboardingChecklist.completedAt) }
    },
    learn() {
      appStore.dispatch(setOnboardingStatus('complete'))
      appStore.dispatch(checklistActions.taskCompleted('changePhoto'))
    },
    stored: async () => (await cloudApi.getLoggedInUser()).data!.data.attributes.preferences,
  }
}

test('a tutorial completed on one machine is not shown on the next', async () => {
  const token = await cloud.signUp({ email: 'anna@example.com', password: 'sheep over hedges' })
  const first = await startElsewhere(token)
  expect(first.known()).toEqual({ status: 'incomplete', tasks: [] })
  first.learn()
  // The upload runs in the background, so this polls until the cloud has both facts. Starting the
  // second machine earlier could find the old state.
  await expect.poll(first.stored, { timeout: 20_000 }).toMatchObject({
    hasSeenOnboarding: true,
    onboardingChecklistCompletedAt: { changePhoto: expect.any(String) },
  })
  expect((await startElsewhere(token)).known()).toEqual({ status: 'complete', tasks: ['changePhoto'] })
})
