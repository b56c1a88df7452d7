/*
 * Turns the volume answer of an earlier step into an estimate of hours saved per year and shows it
 * in the title, above three captioned pictures. It reads the answers from the store and writes
 * none.
 */
import { useSelector } from 'react-redux'
import { Message } from '../../../ui/locales/Message.tsx'
import { selectOnboardingAnswers } from '../../state.ts'
import { OnboardingNextButton } from '../OnboardingNextButton.tsx'
import { OnboardingStepFrame } from '../OnboardingStepFrame.tsx'
import energy from '../pictures/energy.svg'
import headspace from '../pictures/headspace.svg'
import time from '../pictures/time.svg'
import type { Volume } from './questions.tsx'

/** Hours saved per year. */
const hoursSavedByVolume: Record<Volume, number> = { small: 35, medium: 100, large: 200, extraLarge: 300 }
/**
 * The position also picks the caption: time is second, so it goes with headline 1. A new order
 * here needs the same order in the messages.
 */
const benefits = [energy, time, headspace] as const

export function OnboardingBenefitsStep() {
  // Without an answer the lowest estimate, 35 hours, is shown.
  const { volume = 'small' } = useSelector(selectOnboardingAnswers)
  // The store keeps the answer as a plain string, hence the cast; "large" gives 200.
  const hoursSaved = hoursSavedByVolume[volume as Volume]
  return (
    <OnboardingStepFrame
      title={<Message id="onboarding.intro.benefits.title" values={{ hoursSaved }} />}
      className="my-auto gap-8"
    >
      <div className="flex flex-wrap justify-center gap-8">
        {benefits.map((image, index) => (
          <figure key={image} className="flex w-[280px] flex-col gap-5 text-center text-19 leading-snug xl:w-[324px]">
            <img src={image} alt="" className="h-[168px] w-full object-contain xl:h-[204px]" />
            <figcaption>
              <Message id={`onboarding.intro.benefits.headline.${index as 0 | 1 | 2}`} />
            </figcaption>
          </figure>
        ))}
      </div>
      <OnboardingNextButton />
    </OnboardingStepFrame>
  )
}
