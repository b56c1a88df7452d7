/*
 * Maps each onboarding path to the component that fills the page, and defines the simple pages
 * itself. The record is typed by `StepPath`, so a step without a page does not compile. The layout
 * looks a component up here and renders it without props, which is why pages that differ only in
 * their title are wrapped in small functions. Pages with a plain title share `TitleStep`; the
 * feature summary has its own layout in two columns.
 */
import type { FunctionComponent } from 'react'
import { useSelector } from 'react-redux'
import { selectUserFirstName } from '../../clients/signIn/select.ts'
import { Message } from '../../ui/locales/Message.tsx'
import {
  OnboardingNavigatePhotosStep,
  OnboardingNavigateScenesStep,
  OnboardingRatePhotosStep,
} from '../tutorial/exercises.tsx'
import { FeatureSummaryTabs } from './FeatureSummaryTabs.tsx'
import { OnboardingNextButton } from './OnboardingNextButton.tsx'
import { OnboardingStepFrame } from './OnboardingStepFrame.tsx'
import { OnboardingBenefitsStep } from './questions/OnboardingBenefitsStep.tsx'
import { OnboardingDataCollectionStep } from './questions/OnboardingDataCollectionStep.tsx'
import { OnboardingVerticalsStep } from './questions/OnboardingVerticalsStep.tsx'
import {
  OnboardingDesiredSolutionStep,
  OnboardingExperienceStep,
  OnboardingVolumeStep,
} from './questions/questions.tsx'
import type { StepPath } from './steps.ts'

/** The page for each step. */
export const onboardingStepRoutes: Record<StepPath, FunctionComponent> = {
  '/onboarding/intro/welcome': WelcomeStep,
  '/onboarding/intro/experience': OnboardingExperienceStep,
  '/onboarding/intro/verticals': OnboardingVerticalsStep,
  '/onboarding/intro/desired-culling-solution': OnboardingDesiredSolutionStep,
  '/onboarding/intro/volume': OnboardingVolumeStep,
  '/onboarding/intro/benefits': OnboardingBenefitsStep,
  '/onboarding/culling/intro': () => <TitleStep title={<Message id="onboarding.culling.intro" />} />,
  '/onboarding/culling/navigate-photos': OnboardingNavigatePhotosStep,
  '/onboarding/culling/navigate-scenes': OnboardingNavigateScenesStep,
  '/onboarding/culling/rate-photos': OnboardingRatePhotosStep,
  '/onboarding/culling/complete': () => <TitleStep title={<Message id="onboarding.culling.complete" />} />,
  '/onboarding/advanced/feature-summary': OnboardingFeatureSummaryStep,
  '/onboarding/intro/data-collection': OnboardingDataCollectionStep,
}

/**
 * The record above may use this constant before its definition, because its arrow functions read
 * it only when a page is rendered. Naming it directly as a value there would fail while the module
 * loads. The automatic vertical margins centre the page when there is room.
 */
const TitleStep = ({ title }: { title: React.ReactNode }) => (
  <OnboardingStepFrame title={title} className="my-auto">
    <OnboardingNextButton />
  </OnboardingStepFrame>
)

/**
 * The record reads this name while the module loads, which works because function declarations are
 * hoisted. As a `const` arrow function at this place it would throw.
 */
function WelcomeStep() {
  // A missing first name becomes an explicit `null`, so the message still receives a value for
  // `user`.
  const user = useSelector(selectUserFirstName) ?? null
  return <TitleStep title={<Message id="onboarding.intro.welcome.title" values={{ user }} />} />
}

/**
 * Does not use `OnboardingStepFrame`, because the heading and the button stand beside the tabs:
 * two fifths of the width for the text, three fifths for the pictures.
 */
function OnboardingFeatureSummaryStep() {
  return (
    <div className="m-auto flex w-full max-w-[1600px] items-center px-8 py-12 smh:py-6">
      <div className="flex w-2/5 flex-col items-center gap-8 pr-8 text-center">
        <h1 className="font-light text-38 text-takahe smh:text-26 dark:text-arcticFox">
          <Message id="onboarding.advanced.featuresSummary.title" />
        </h1>
        <OnboardingNextButton />
      </div>
      <div className="flex w-3/5 justify-center">
        <FeatureSummaryTabs className="w-[70%] max-w-[680px]" />
      </div>
    </div>
  )
}
