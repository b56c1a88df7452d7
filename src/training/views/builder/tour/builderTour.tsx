/*
 * Runs a four-step tour of the builder. The provider asks the prompt system to show the tour after
 * a delay, keeps the current step and shares both through a context; step components placed around
 * the builder each show their card when the step is theirs. The prompt system decides whether the
 * tour is visible, so finishing or closing it goes through hiding the prompt and not through the
 * step.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { hasPromptBeenShown } from '../../../../guidance/promptTracking.ts'
import { usePrompt } from '../../../../guidance/usePrompt.ts'
import { TourStepCard } from '../../../../guidance/views/TourStepCard.tsx'
import { useIsStyleModificationRoute } from '../../../../styles/routeStyle.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { AnchoredPopover, Popover } from '../../../../ui/popovers/Popover.tsx'
import { trackTrainingView } from '../../events.ts'

const TOUR = 'profile-builder-tour'
/**
 * Has to agree with the step numbers accepted by the step component and with the keys of the
 * texts.
 */
const MAX_STEP = 4
const BEGINS_AFTER_MS = 10_000

interface BuilderTour {
  step: number
  isShowing: boolean
  incrementStep: () => void
  decrementStep: () => void
}
const nothing = () => {}
/**
 * The defaults apply outside the provider: the tour is not showing there, so step components stay
 * hidden.
 */
const Tour = createContext<BuilderTour>({
  step: 1,
  isShowing: false,
  incrementStep: nothing,
  decrementStep: nothing,
})
export const useBuilderTour = (): BuilderTour => useContext(Tour)

/** Guides new users through the builder, until they have seen every step or close the tour. */
export function BuilderTourProvider({ children }: { children: ReactNode }) {
  const { requestPromptWithData, hidePrompt, currentlyShowingType } = usePrompt()
  const isModification = useIsStyleModificationRoute()
  const [step, setStep] = useState(1)

  useEffect(() => {
    // A modified preset or a tour that has already been shown sets no timer.
    if (isModification || hasPromptBeenShown(TOUR)) return
    const timer = setTimeout(() => {
      requestPromptWithData(
        { type: TOUR },
        { showUntilExplicitlyClosed: true, ignoreCooldown: true, countAsShownOnlyWhenExplicitlyClosed: true },
      )
      trackTrainingView('style_builder_tour_start', { tour_step: 1 })
    }, BEGINS_AFTER_MS)
    // Leaving within the first ten seconds cancels the start. Later, it hides the tour without
    // marking an explicit close, which the request above names as the condition for counting as
    // shown.
    return () => {
      clearTimeout(timer)
      hidePrompt(TOUR, 'user-other-action')
    }
  }, [isModification, requestPromptWithData, hidePrompt])

  const isShowing = currentlyShowingType === TOUR && !isModification
  const tour = useMemo(
    () => ({
      step,
      isShowing,
      incrementStep() {
        // On the last step this closes the tour, which is why the card can use the same function
        // for "next" and "complete". On step 2 it moves to 3 and reports 3, the step being
        // entered.
        if (step === MAX_STEP) {
          hidePrompt(TOUR, 'prompt-cta-actioned', { explicitClose: true })
          return trackTrainingView('style_builder_tour_finished', { tour_step: MAX_STEP })
        }
        setStep(step + 1)
        trackTrainingView('style_builder_tour_step', { tour_step: step + 1 })
      },
      decrementStep: () => setStep(Math.max(1, step - 1)),
    }),
    [step, isShowing, hidePrompt],
  )
  return <Tour value={tour}>{children}</Tour>
}

/** Placed beside the element that a step of the tour explains. */
export function BuilderTourStep({ step }: { step: 1 | 2 | 3 | 4 }) {
  const tour = useBuilderTour()
  const { hidePrompt } = usePrompt()
  const show = tour.isShowing && tour.step === step
  // The first card appears on a timer and not in answer to a click, so it does not take the focus.
  const card = (
    <TourStepCard
      step={step}
      maxStep={MAX_STEP}
      takesFocus={step > 1}
      onNext={tour.incrementStep}
      onBack={tour.decrementStep}
      onComplete={tour.incrementStep}
      onClose={() => {
        hidePrompt(TOUR, 'user-dismiss', { explicitClose: true })
        trackTrainingView('style_builder_tour_canceled', { tour_step: step })
      }}
    >
      <Message id={texts[step]} />
    </TourStepCard>
  )
  switch (step) {
    case 1:
      return (
        <AnchoredPopover show={show} orientation="left" alignment="center" offset={-2}>
          {card}
        </AnchoredPopover>
      )
    // A fixed element without coordinates stays at its normal place in the layout but is not
    // clipped by a scrolling parent. The bubble is then shifted from that point, further left for
    // step 3.
    case 2:
    case 3:
      return (
        // the panel beside it would cut the bubble off
        <span className="fixed z-30">
          <Popover show={show} orientation="left" alignment="start" style={{ top: 4, left: step === 2 ? -8 : -32 }}>
            {card}
          </Popover>
        </span>
      )
    case 4:
      return (
        <AnchoredPopover show={show} orientation="above" alignment="center" offset={20}>
          {card}
        </AnchoredPopover>
      )
  }
}

/**
 * The literal types let the compiler check that there is a text for each step number.
 */
const texts = {
  1: 'profiles.profileBuilderTour.stepOne',
  2: 'profiles.profileBuilderTour.stepTwo',
  3: 'profiles.profileBuilderTour.stepThree',
  4: 'profiles.profileBuilderTour.stepFour',
} as const
