/*
 * Keeps the progress of the first-start tutorial: its status, the answers, the list of steps and
 * the current one. The pages and the workflow change it through the actions and read it through
 * the selectors. Starting is a plain action without a reducer; a listener picks the steps in
 * response.
 */
import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { ONBOARDING_STEP_PATHS, type StepPath } from './firstStart/steps.ts'

declare module '../core/store.ts' {
  interface RootState {
    onboarding: OnboardingState
  }
}

type OnboardingStatus = 'incomplete' | 'complete'
/** The answers of a new user to each question. */
export interface OnboardingAnswers {
  experience?: string
  verticals?: readonly string[]
  desiredSolution?: string
  volume?: string
}
interface OnboardingState {
  status: OnboardingStatus
  data: OnboardingAnswers
  steps: readonly StepPath[]
  /** Defaults to the first step. */
  currentStep?: StepPath
}
const initialState: OnboardingState = { status: 'incomplete', data: {}, steps: ONBOARDING_STEP_PATHS }

export const onboarding = createSlice({
  name: 'onboarding',
  initialState,
  reducers: {
    setSteps(state, { payload }: PayloadAction<readonly StepPath[]>) {
      // Copied because the payload is read-only, while the draft is mutable.
      state.steps = [...payload]
    },
    setCurrentStep(state, { payload }: PayloadAction<StepPath>) {
      state.currentStep = payload
    },
    setOnboardingStatus(state, { payload }: PayloadAction<OnboardingStatus>) {
      state.status = payload
      // Forgetting the step makes a restarted tutorial begin with the first one.
      if (payload === 'incomplete') delete state.currentStep
    },
    /** Applies the status from another machine. */
    applyCloudOnboardingStatus(state, { payload }: PayloadAction<OnboardingStatus>) {
      // Unlike the action above, this keeps the current step even for 'incomplete'.
      state.status = payload
    },
    setData(state, { payload }: PayloadAction<OnboardingAnswers>) {
      // Merges by question: a volume added after an experience keeps both, and a repeated question
      // replaces its old answer.
      Object.assign(state.data, payload)
    },
  },
})
export const { setSteps, setCurrentStep, setOnboardingStatus, applyCloudOnboardingStatus, setData } = onboarding.actions
/** Opens the first step, or the one where the last session ended. */
export const startOnboarding = createAction('onboarding/startOnboarding')

type WithOnboarding = { onboarding: OnboardingState }
export const selectOnboardingSteps = ({ onboarding }: WithOnboarding) => onboarding.steps
/**
 * Until a step is set, the first one counts as current, so the list must not be empty.
 */
export const selectCurrentStep = ({ onboarding: { currentStep, steps } }: WithOnboarding) => currentStep ?? steps[0]!
export const selectIsOnboardingComplete = ({ onboarding }: WithOnboarding) => onboarding.status === 'complete'
export const selectOnboardingAnswers = ({ onboarding }: WithOnboarding) => onboarding.data
