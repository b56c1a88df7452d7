/*
 * Checks that a completion reported by the cloud leaves the onboarding pages, but keeps any other
 * route.
 */
import { expect, test, vi } from 'vitest'
import { appStore } from '../../app/store.ts'
import { appHistory } from '../../core/appHistory.ts'
import { applyCloudOnboardingStatus } from '../state.ts'
import { firstStartWorkflow } from './workflow.ts'

test('a tutorial completed elsewhere ends here too, but does not redirect users who are signing in', async () => {
  vi.useFakeTimers()
  firstStartWorkflow(appStore)
  const learnElsewhereAt = async (route: string) => {
    appHistory.replace(route)
    // The workflow reacts only to a change from incomplete to complete, so the second call needs
    // this reset.
    appStore.dispatch(applyCloudOnboardingStatus('incomplete'))
    appStore.dispatch(applyCloudOnboardingStatus('complete'))
    // Skips the delay of 500 ms before the first project opens.
    await vi.runAllTimersAsync()
    return appHistory.getSnapshot().pathname
  }
  expect(await learnElsewhereAt('/auth-landing')).toBe('/auth-landing')
  expect(await learnElsewhereAt('/onboarding/intro/welcome')).not.toMatch('/onboarding/intro')
})
