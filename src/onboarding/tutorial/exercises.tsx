/*
 * Defines three tutorial pages: moving between photographs, moving between scenes, and rating.
 * Each holds a flag that the demo's callback sets after the first successful action, and hands it
 * to a common frame. The frame uses the flag to unlock the next button and to choose the hint
 * shown on a click. The flag is never set back, so further practice can't lock the page again.
 */
import { Lightbulb } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { helpLinkTags } from '../../guidance/helpLinks.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { keepArrowLayout } from '../../viewer/firstArrow.ts'
import { OnboardingNextButton } from '../firstStart/OnboardingNextButton.tsx'
import { OnboardingStepFrame } from '../firstStart/OnboardingStepFrame.tsx'
import { CULLING_DEMO_TOAST_ID, CullingDemo } from './CullingDemo.tsx'
import { TutorialKeyCaps } from './cullingDemoRatingToast.tsx'
import { LiveKeyCap } from './LiveKeyCap.tsx'
import { demoPhotos, demoScenePhotos } from './photographs.ts'
import { RatingKeysPanel } from './RatingKeysPanel.tsx'
import { useTutorialNudges } from './useTutorialNudges.tsx'

/**
 * The demo starts at the third photograph, so both the up and the down arrow lead somewhere and
 * either one completes the exercise.
 */
export function OnboardingNavigatePhotosStep() {
  const [isDone, setDone] = useState(false)
  const done = () => {
    setDone(true)
    keepArrowLayout() // keeps the arrow keys as learned here
  }
  const keys = { up: <TutorialKeyCaps shortcut="Up" />, down: <TutorialKeyCaps shortcut="Down" /> }
  return (
    <Exercise
      isDone={isDone}
      title={
        <Message id="onboarding.culling.navigatePhotos.title" values={{ arrowKeys: twoKeys('ArrowUp', 'ArrowDown') }} />
      }
      hint={<Message id="onboarding.culling.navigatePhotos.hint" />}
      nudge={<Message id="onboarding.culling.navigatePhotos.nudge" values={keys} />}
    >
      <CullingDemo images={demoPhotos} initialSelected="photo-3" onNavigatePhoto={done} />
    </Exercise>
  )
}

/**
 * Only a move between scenes counts. The up and down arrows still work in this demo, but they call
 * a different callback, which is not passed here.
 */
export function OnboardingNavigateScenesStep() {
  const [isDone, setDone] = useState(false)
  const done = () => {
    setDone(true)
    keepArrowLayout()
  }
  const keys = { left: <TutorialKeyCaps shortcut="Left" />, right: <TutorialKeyCaps shortcut="Right" /> }
  return (
    <Exercise
      isDone={isDone}
      title={
        <Message
          id="onboarding.culling.navigateScenes.title"
          values={{ arrowKeys: twoKeys('ArrowLeft', 'ArrowRight') }}
        />
      }
      hint={<Message id="onboarding.culling.navigateScenes.hint" />}
      nudge={<Message id="onboarding.culling.navigateScenes.nudge" values={keys} />}
    >
      <CullingDemo images={demoScenePhotos} initialSelected="S2-R1" onNavigateScene={done} />
    </Exercise>
  )
}

/**
 * Completed by giving a star, colour or tag. Removing one doesn't call back, and moving with the
 * arrows works without counting.
 */
export function OnboardingRatePhotosStep() {
  const [isDone, setDone] = useState(false)
  return (
    <Exercise
      isDone={isDone}
      title={<Message id="onboarding.culling.ratePhotos.title" />}
      hint={<Message id="onboarding.culling.ratePhotos.hint" values={{ link: helpLinkTags.rateImages }} />}
      nudge={<Message id="onboarding.culling.ratePhotos.nudge" />}
    >
      <CullingDemo
        images={demoScenePhotos}
        initialSelected="S2-R1"
        enableMetaData
        onMetaDataChanged={() => setDone(true)}
      />
      <RatingKeysPanel />
    </Exercise>
  )
}

/**
 * Returns a function because the title's message renders the caps itself at the place of its
 * arrowKeys value.
 */
const twoKeys = (one: string, other: string) => () => (
  <>
    <LiveKeyCap keyName={one} />
    <LiveKeyCap keyName={other} />
  </>
)

interface ExerciseProps {
  title: ReactNode
  hint: ReactNode
  /** The hint for photographers who click instead of using the keys. */
  nudge: ReactNode
  /**
   * Unlocks the next button and switches from the first hint to the second.
   */
  isDone: boolean
  children: ReactNode
}

/** The frame of an exercise. The next page becomes available once it is done. */
function Exercise({ title, hint, nudge, isDone, children }: ExerciseProps) {
  const id = `${CULLING_DEMO_TOAST_ID}-nudge`
  // Both hints share an id, and their conditions are opposites, so exactly one is enabled at a
  // time: the exercise's own hint before the action, and the general one after it.
  const { onClickNudge } = useTutorialNudges({
    nudges: [
      { id, enabled: !isDone, message: nudge },
      { id, enabled: isDone, message: <Message id="onboarding.culling.nudge.clickWithActionComplete" /> },
    ],
    // closest also finds an enclosing element, so a click on an icon inside a button is ignored
    // too. Using a link or the next button therefore brings up no hint.
    shouldIgnoreClick: clicked => !!clicked.closest('a, button'),
  })
  return (
    <OnboardingStepFrame title={title} onClick={onClickNudge} className="min-h-full justify-center pb-8">
      <p className="mb-6 flex items-center gap-2 text-14 smh:mb-3">
        <Lightbulb size={16} strokeWidth={1.5} className="shrink-0" />
        <span>{hint}</span>
      </p>
      <div className="mb-6 flex max-w-full items-center justify-center gap-6 smh:mb-3">{children}</div>
      <OnboardingNextButton disabled={!isDone} />
    </OnboardingStepFrame>
  )
}
