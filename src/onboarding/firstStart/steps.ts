/** The steps for new users, in order. */
export const ONBOARDING_STEP_PATHS = [
  '/onboarding/intro/welcome',
  '/onboarding/intro/experience',
  '/onboarding/intro/verticals',
  '/onboarding/intro/desired-culling-solution',
  '/onboarding/intro/volume',
  '/onboarding/intro/benefits',
  '/onboarding/culling/intro',
  '/onboarding/culling/navigate-photos',
  '/onboarding/culling/navigate-scenes',
  '/onboarding/culling/rate-photos',
  '/onboarding/culling/complete',
  '/onboarding/advanced/feature-summary',
  '/onboarding/intro/data-collection',
] as const
export type StepPath = (typeof ONBOARDING_STEP_PATHS)[number]

const isStepPath = (path: unknown): path is StepPath => ONBOARDING_STEP_PATHS.includes(path as StepPath)

/** Returns other steps if the payload of the flag "longOnboarding" is valid. */
export function getOnboardingStepsFromFlag(payload: unknown): StepPath[] | undefined {
  if (!Array.isArray(payload) || !payload.length) return undefined
  if (payload.every(isStepPath)) return payload
  console.warn('Unsupported onboarding steps detected in variant, using default steps', payload)
  return undefined
}

/** Returns the progress in percent for the index of a step. */
export const progressAt = (index: number, steps: number) => Math.max(0, Math.floor((index / steps) * 100))
