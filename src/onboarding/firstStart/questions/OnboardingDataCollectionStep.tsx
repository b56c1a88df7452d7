/*
 * Asks whether the user's images may be collected, and moves on whatever the answer is. Both
 * buttons go through one function, which saves consent as a preference, reports the answer and
 * then shows the next step. Nothing is added to the onboarding answers in the store.
 */
import { track } from '../../../analytics/events/track.ts'
import { openTermsPage } from '../../../clients/signIn/accountPages.ts'
import { usePreferenceActions } from '../../../commands/usePreferenceActions.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { OnboardingStepFrame } from '../OnboardingStepFrame.tsx'
import { useOnboardingSteps } from '../useOnboardingSteps.ts'

/** Separates two paragraphs, because browsers do not allow a height for line breaks. */
const gap = { br: <span className="block h-4" /> }

export function OnboardingDataCollectionStep() {
  const { next } = useOnboardingSteps()
  const { setOptInImageDataCollection } = usePreferenceActions()
  const answer = (opted_in: boolean) => {
    // Only consent writes the preference. "Not now" leaves it as it was instead of setting it to
    // false, but is still reported, with opted_in false.
    if (opted_in) setOptInImageDataCollection(true)
    track('onboarding_data_collection_response', { opted_in })
    next()
  }
  // Shared by both buttons so that they keep the same size and differ only in their variant.
  const look = { disablePadding: true, uppercase: false, className: 'h-13 w-[120px] font-semibold text-14' }
  return (
    <OnboardingStepFrame title={<Message id="onboarding.intro.dataCollection.title" />} className="my-auto">
      <p className="max-w-[560px] text-center text-16 leading-relaxed">
        <Message
          id="onboarding.intro.dataCollection.body"
          values={{ ...gap, link: text => <LinkButton onClick={openTermsPage}>{text}</LinkButton> }}
        />
      </p>
      <div className="mt-10 flex gap-5">
        {/* has the focus, so that Enter continues without giving consent */}
        <Button variant="secondary" autoFocus onClick={() => answer(false)} {...look}>
          <Message id="onboarding.intro.dataCollection.notNow" />
        </Button>
        <Button onClick={() => answer(true)} {...look}>
          <Message id="onboarding.intro.dataCollection.accept" />
        </Button>
      </div>
    </OnboardingStepFrame>
  )
}
