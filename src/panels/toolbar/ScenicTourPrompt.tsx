/*
 * Offers a four-step tour in the scenes view and draws it as a popover. An effect requests the
 * tour from the prompt manager shortly after the view opens, and the popover shows only while the
 * manager names this tour as the current one. The step number is local state, whereas visibility
 * belongs to the manager. Finishing or cancelling therefore goes through the manager, and the
 * popover follows from that.
 */
import { type ReactElement, useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { routes } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { getPromptManager, type PromptCloseReason } from '../../guidance/promptManager.ts'
import { hasPromptBeenShown } from '../../guidance/promptTracking.ts'
import { usePrompt } from '../../guidance/usePrompt.ts'
import { TourStepCard } from '../../guidance/views/TourStepCard.tsx'
import { cn } from '../../ui/cn.ts'
import { useUiHost } from '../../ui/host.tsx'
import { isMenuOpen } from '../../ui/keys/focusReturn.ts'
import { ShortcutKeys } from '../../ui/keys/ShortcutKeys.tsx'
import { isEditableElement } from '../../ui/keys/textFields.ts'
import { useDocumentKey } from '../../ui/keys/useDocumentKey.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { Popover } from '../../ui/popovers/Popover.tsx'
import { isFirstAppRun } from '../../viewer/firstArrow.ts'

const DELAY_MS = 250
/**
 * The length of this list is also the number of steps. The last entry is displayed on its own, so
 * a new step belongs before it unless it should take over the position below.
 */
const steps = [
  <Message key={1} id="viewer.scenicTourPrompt.stepOne.text" values={{ sceneArrowKeys: <Keys of="scene" /> }} />,
  <Message key={2} id="viewer.scenicTourPrompt.stepTwo.text" values={{ imageArrowKeys: <Keys of="image" /> }} />,
  <Message key={3} id="viewer.scenicTourPrompt.stepThree.text" />,
  <Message key={4} id="viewer.scenicTourPrompt.stepFour.text" values={{ nextSceneArrowKey: <NextSceneKey /> }} />,
]

/** A short tour for photographers who open the scenes view for the first time. */
export function ScenicTourPrompt() {
  const isInScenes = useSelector(selectRoute) === routes.projectOpenScenesView
  const isShown = usePrompt().currentlyShowingType === 'scenic-tour'
  const [step, setStep] = useState(1)
  // The function that offerTour returns becomes the cleanup of the effect, so leaving the scenes
  // view or unmounting withdraws the request.
  useEffect(() => (isInScenes ? offerTour() : undefined), [isInScenes])

  const goTo = (next: number) => {
    track('scenes_tour_start_step', { tour_step: next })
    setStep(next)
  }
  const cancel = () => {
    end('user-dismiss')
    track('scenes_tour_canceled', { tour_step: step })
  }
  // While a dialog is open, Escape belongs to the dialog, so the handler below is switched off.
  const isBehindDialog = useSelector(selectActiveModal) !== undefined
  useDocumentKey(
    'Escape',
    event => {
      // Escape also has a meaning for an open menu or a text field, so the tour leaves it to them.
      if (isMenuOpen() || isEditableElement(event.target)) return
      event.preventDefault() // the view behind it must not react
      cancel()
    },
    isShown && !isBehindDialog,
  )
  // At step 4 of 4 the popover moves from the right side to below and shows the last text alone.
  // Steps 1 to 3 share one stacked layout, where step 2 reveals the text at index 1.
  const isBelow = step === steps.length
  return (
    <Popover
      show={isShown}
      orientation={isBelow ? 'below' : 'right'}
      alignment="start"
      arrowSideInset={isBelow ? 60 : 30}
      style={isBelow ? { left: 155, top: 12 } : { left: 264, top: 16 }}
    >
      <TourStepCard
        step={step}
        maxStep={steps.length}
        onNext={() => goTo(step + 1)}
        onBack={() => goTo(Math.max(1, step - 1))}
        onClose={cancel}
        onComplete={() => {
          end('prompt-cta-actioned')
          track('scenes_tour_finished', {})
        }}
      >
        {isBelow ? steps.at(-1) : <StepText texts={steps.slice(0, -1)} shown={step - 1} />}
      </TourStepCard>
    </Popover>
  )
}

/** Takes as much room as the longest text, so that the next click at the same place meets the same button. */
const StepText = ({ texts, shown }: { texts: readonly ReactElement[]; shown: number }) => (
  <div className="grid">
    {texts.map((text, index) => (
      <div key={text.key} className={cn('col-start-1 row-start-1 flex flex-col gap-2', index !== shown && 'invisible')}>
        {text}
      </div>
    ))}
  </div>
)

/**
 * Requests the tour. It appears each time until the photographer ends it. Returns a function that withdraws the
 * request.
 */
function offerTour(): (() => void) | undefined {
  // Without a request there is nothing to withdraw, so the effect gets no cleanup.
  if (hasPromptBeenShown('scenic-tour') || isFirstAppRun()) return
  const timer = setTimeout(() => {
    getPromptManager().requestPrompt('scenic-tour', {
      showUntilExplicitlyClosed: true,
      ignoreCooldown: true,
      countAsShownOnlyWhenExplicitlyClosed: true,
    })
    track('scenes_tour_start', { tour_step: 1 })
  }, DELAY_MS)
  // Clearing the timer covers a departure within the delay, and hiding covers a tour that is
  // already requested. No explicit close is passed here, so leaving the view does not count as
  // ending the tour.
  return () => {
    clearTimeout(timer)
    getPromptManager().hidePrompt('scenic-tour', 'user-other-action')
  }
}

/**
 * The explicitClose flag is the counterpart of the options in offerTour, which keep the tour
 * coming back until such a close.
 */
const end = (reason: PromptCloseReason) => getPromptManager().hidePrompt('scenic-tour', reason, { explicitClose: true })

function Keys({ of: what }: { of: 'scene' | 'image' }) {
  const { useShortcut } = useUiHost()
  // Both hooks run on every render in the same order. Commands without a shortcut yield null and
  // are filtered out afterwards.
  const shortcuts = [useShortcut(`previous-${what}`), useShortcut(`next-${what}`)]
  return <ShortcutKeys shortcuts={shortcuts.filter(shortcut => shortcut !== null)} />
}

function NextSceneKey() {
  const shortcut = useUiHost().useShortcut('next-scene')
  return shortcut && <ShortcutKeys shortcuts={[shortcut]} />
}
