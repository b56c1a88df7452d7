import { track } from '../../analytics/events/track.ts'
import { isCloudHere } from '../../clients/cloud/address.ts'
import { getFlagPayload } from '../../clients/flags/flags.ts'
import { appHistory } from '../../core/appHistory.ts'
import { listen } from '../../core/listeners.ts'
import type { AppStore } from '../../core/store.ts'
import { NEW_PROJECT_TAB_ID } from '../../ingest/remembered.ts'
import { tabManager } from '../../projects/tabManager.ts'
import {
  selectCurrentStep,
  selectIsOnboardingComplete,
  selectOnboardingAnswers,
  selectOnboardingSteps,
  setCurrentStep,
  setSteps,
  startOnboarding,
} from '../state.ts'
import { getOnboardingStepsFromFlag } from './steps.ts'

/** A path without a page, shown while the last page leaves. */
const COMPLETE = '/onboarding/complete'
const LEAVING_MS = 500

/** Shows the current step to new users, and starts the first project after the last one. */
export function firstStartWorkflow({ getState, dispatch }: AppStore): void {
  const tell = (topic: 'onboarding_started' | 'onboarding_step_changed' | 'onboarding_complete') =>
    track(topic, { currentStep: selectCurrentStep(getState()), data: selectOnboardingAnswers(getState()) })

  listen({
    actionCreator: startOnboarding,
    effect() {
      const wanted = getOnboardingStepsFromFlag(getFlagPayload('longOnboarding')) ?? selectOnboardingSteps(getState())
      dispatch(setSteps(wanted.filter(step => step !== '/onboarding/intro/data-collection' || !isCloudHere())))
      const steps = selectOnboardingSteps(getState())
      const step = selectCurrentStep(getState())
      tell('onboarding_started')
      dispatch(setCurrentStep(steps.includes(step) ? step : steps[0]!))
    },
  })
  listen({
    actionCreator: setCurrentStep,
    effect({ payload }) {
      appHistory.replace(payload)
      tell('onboarding_step_changed')
    },
  })
  listen({
    predicate: (_, now, before) => selectIsOnboardingComplete(now) && !selectIsOnboardingComplete(before),
    async effect(_, { delay }) {
      // The account may report that the tutorial was completed on another machine. This can happen during the tutorial
      // or while signing in.
      if (!appHistory.getSnapshot().pathname.startsWith('/onboarding')) return
      appHistory.replace(COMPLETE)
      await delay(LEAVING_MS)
      if (appHistory.getSnapshot().pathname !== COMPLETE) return // the user has signed out in the meantime
      tabManager.open(
        { type: 'draft', entityType: 'draft-project', entityId: NEW_PROJECT_TAB_ID, replaceIfExists: true },
        { creatingFirstProject: true, trigger: 'no_existing_projects_at_startup' },
      )
      tell('onboarding_complete')
    },
  })
}
