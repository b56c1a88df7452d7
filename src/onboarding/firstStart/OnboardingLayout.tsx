/*
 * Frames the onboarding pages and animates from one to the next. The path in the URL selects the
 * step, the step selects a page component, and the change of step index gives the direction of the
 * animation. While an old page leaves, it keeps its own step through `OwnStep` and no longer takes
 * input. Around the pages, the layout shows progress with a back button, offers the theme choice,
 * and loads and releases the tutorial's pictures.
 */
import { ArrowLeft } from 'lucide-react'
import { AnimatePresence, type Transition, useIsPresent, type Variants } from 'motion/react'
import * as m from 'motion/react-m'
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { cn } from '../../ui/cn.ts'
import { useUiHost } from '../../ui/host.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ProgressBar } from '../../ui/progress/ProgressBar.tsx'
import { demoPictures } from '../tutorial/demoPictures.ts'
import { demoPhotos, demoScenePhotos } from '../tutorial/photographs.ts'
import { onboardingStepRoutes } from './onboardingStepRoutes.tsx'
import { ONBOARDING_STEP_PATHS, type StepPath } from './steps.ts'
import { OwnStep, useOnboardingSteps } from './useOnboardingSteps.ts'

/** The layout for the first start, which fills the whole window. */
export function OnboardingLayout() {
  const { ThemeChoice } = useUiHost()
  const { pathname } = useLocation()
  // Matches by prefix, so a longer path below a step still shows that step. With no match the step
  // is `undefined` and no page is rendered.
  const step = ONBOARDING_STEP_PATHS.find(path => pathname.startsWith(path))
  useTutorialPictures(step)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps keys from doing too much
    <div
      className="relative h-full overflow-hidden bg-white text-gumboot dark:bg-tui dark:text-arcticFox"
      onMouseDown={event => event.preventDefault()} // keeps the keyboard focus on the page
      onKeyDownCapture={ignoreHeldKey}
    >
      <OnboardingStepTransition step={step} />
      <OnboardingNavigator className="absolute top-6 left-6 smh:top-auto smh:bottom-6" />
      <div className="absolute right-6 bottom-6">
        <ThemeChoice />
      </div>
    </div>
  )
}

/** Loads the tutorial's pictures while the page before the first exercise is shown. */
function useTutorialPictures(step: StepPath | undefined): void {
  const isNext = step === '/onboarding/culling/intro'
  useEffect(() => {
    if (isNext) for (const images of [demoPhotos, demoScenePhotos]) demoPictures.load(images)
  }, [isNext])
  // Kept apart from the loading effect, so that the pictures are released only when the layout
  // goes away. A cleanup in the effect above would run as soon as the photographer moved on to the
  // exercises that follow.
  useEffect(() => () => demoPictures.release(), [])
}

/** Ignores a key that is still held from the previous page. */
function ignoreHeldKey(event: KeyboardEvent): void {
  // Without this, holding Enter on a focused button would click it again with every repeat and
  // could rush through several pages. It is attached to the capture phase, so it runs before the
  // handlers of the elements inside.
  if (event.repeat && event.key === 'Enter') event.preventDefault()
}

function OnboardingNavigator({ className }: { className?: string }) {
  const { t } = useTranslation()
  const { currentStepIndex, progress, previous } = useOnboardingSteps()
  // There is nothing to go back to on the first page and nothing left to do at 100. The group
  // stays in the layout and fades, while `inert` keeps its invisible button from being clicked or
  // focused.
  const isHidden = currentStepIndex === 0 || progress === 100
  return (
    // biome-ignore lint/a11y/useSemanticElements: no form
    <div
      role="group"
      aria-label={t('onboarding.navigator.ariaLabel')}
      inert={isHidden}
      className={cn('flex items-center gap-3 transition-opacity duration-500', isHidden && 'opacity-0', className)}
    >
      <button
        type="button"
        aria-label={t('onboarding.navigator.previous.ariaLabel')}
        onClick={previous}
        className="flex size-8 items-center justify-center rounded-full hover:bg-ballBearing dark:hover:bg-white/10"
      >
        <ArrowLeft size={18} strokeWidth={1.5} />
      </button>
      <ProgressBar value={progress} aria-label={t('onboarding.navigator.ariaLabel')} className="w-40" />
    </div>
  )
}

/**
 * Positions depend on the direction, 1 for forward and -1 for back. Forward, a page comes in from
 * x = 120 and the old one leaves towards -50; going back, these become -120 and 50.
 */
const pages: Variants = {
  entering: (direction: number) => ({ opacity: 0, x: 120 * direction, scale: 0.98 }),
  shown: {
    opacity: 1,
    x: 0,
    scale: 1,
    transition: { duration: 0.5, ease: 'circOut', opacity: { duration: 0.5, ease: 'easeIn' } } satisfies Transition,
  },
  leaving: (direction: number) => ({
    opacity: 0,
    x: -50 * direction,
    scale: 0.98,
    transition: { duration: 0.2, ease: 'easeOut' },
  }),
}

/** Animates the change between two pages, in the direction in which the photographer moves. */
function OnboardingStepTransition({ step }: { step: StepPath | undefined }) {
  const { currentStepIndex } = useOnboardingSteps()
  // Remembers the last index and the direction that led to it. Going from index 3 to 2 stores -1,
  // and later renders at index 2 keep it, so a rerender during the animation does not turn it
  // round. A ref that is updated while rendering makes the direction available to the same render
  // that changes the page.
  const last = useRef({ index: currentStepIndex, direction: 1 })
  if (currentStepIndex !== last.current.index)
    last.current = { index: currentStepIndex, direction: currentStepIndex < last.current.index ? -1 : 1 }
  const { direction } = last.current
  // The direction goes to `AnimatePresence` as well as to the page, because a leaving page keeps
  // its old props and would otherwise leave in the direction of the previous move.
  const Page = step && onboardingStepRoutes[step]
  return (
    <AnimatePresence mode="wait" custom={direction}>
      {Page && (
        <m.div
          key={step}
          data-step={step}
          custom={direction}
          variants={pages}
          initial="entering"
          animate="shown"
          exit="leaving"
          className="absolute inset-0"
        >
          <OwnStep value={step}>
            <StepPage>
              <Page />
            </StepPage>
          </OwnStep>
        </m.div>
      )}
    </AnimatePresence>
  )
}

/** A page that ignores clicks and keys while it leaves. */
function StepPage({ children }: { children: ReactNode }) {
  // `useIsPresent` becomes false once `AnimatePresence` starts to remove the page, so this has to
  // be a component inside it.
  return (
    <main inert={!useIsPresent()} className="flex size-full flex-col overflow-y-auto">
      {children}
    </main>
  )
}
