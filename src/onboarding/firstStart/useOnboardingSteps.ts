import { createContext, useContext } from 'react'
import { useSelector, useStore } from 'react-redux'
import type { AppStore } from '../../core/store.ts'
import {
  type OnboardingAnswers,
  selectCurrentStep,
  selectIsOnboardingComplete,
  selectOnboardingSteps,
  setCurrentStep,
  setData,
  setOnboardingStatus,
} from '../state.ts'
import { progressAt, type StepPath } from './steps.ts'

/** The step of the page around. While the page leaves, the current step is already another one. */
export const OwnStep = createContext<StepPath | undefined>(undefined)

export function useOnboardingSteps() {
  const { getState, dispatch } = useStore() as AppStore
  const ownStep = useContext(OwnStep)
  const steps = useSelector(selectOnboardingSteps)
  const currentStepIndex = steps.indexOf(useSelector(selectCurrentStep))
  const isComplete = useSelector(selectIsOnboardingComplete)

  /** Moves from the visible step. A second click may reach a page that is already leaving, and is ignored. */
  function go(by: 1 | -1): void {
    const current = selectCurrentStep(getState())
    if ((ownStep && ownStep !== current) || selectIsOnboardingComplete(getState())) return
    const step = steps[steps.indexOf(current) + by]
    if (step) dispatch(setCurrentStep(step))
    else if (by === 1) dispatch(setOnboardingStatus('complete'))
  }
  return {
    currentStepIndex,
    progress: isComplete ? 100 : progressAt(currentStepIndex, steps.length),
    next: () => go(1),
    previous: () => go(-1),
    setData: (answer: OnboardingAnswers) => void dispatch(setData(answer)),
  }
}
