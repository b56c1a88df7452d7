/*
 * Decides which card, if any, appears in the corner: the task panel, the video or nothing. The
 * checklist state and the current view are reduced to one `surface` value, which also serves as
 * the animation key. When the last task is done, the panel stays for a short celebration before
 * the video may take its place. The helper hooks below supply that delay, the motion, the
 * expansion of the ratings section and the swap of the arrow controls.
 */
import { AnimatePresence, type MotionProps } from 'motion/react'
import * as m from 'motion/react-m'
import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { trackInProject } from '../../analytics/events/track.ts'
import { selectArrowControlSetting } from '../../commands/select.ts'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { selectCropPanelOpen, selectIsFirstPassExplainerOpen } from '../../images/select.ts'
import { ArrowControlSetting } from '../../preferences/model/preferences.ts'
import { usePrefersReducedMotion } from '../../ui/usePrefersReducedMotion.ts'
import { ChecklistCard } from './ChecklistCard.tsx'
import { ChecklistVideoCard } from './ChecklistVideoCard.tsx'
import { useOnboardingChecklistState } from './useOnboardingChecklistState.ts'

/** Shows the checklist in a corner of the photographs, until everything is done or the photographer closes it. */
export function OnboardingChecklistHost() {
  const list = useOnboardingChecklistState()
  const { isComplete, dismissed, hasAutoOpened, markAutoOpened, remainingCount } = list
  const isInView = isProjectViewRoute(useSelector(selectRoute))
  const isCropping = useSelector(selectCropPanelOpen) // the checklist would cover a corner of the crop frame
  const isExplaining = useSelector(selectIsFirstPassExplainerOpen) // the explanation is in the same corner
  const isInTheWay = isCropping || isExplaining || list.isHeldMinimised
  // Each of these conditions hides both cards without changing the stored state, so the same card
  // comes back when, for example, the crop panel closes.
  const isUsable = list.isEnabled && !list.isLoading && isInView && !isInTheWay
  const motion = useChecklistMotion()
  // A dismissed panel has no celebration to show, so in that case the video does not wait for it.
  const isVideoReady = useDelayedFlag(isComplete, dismissed)
  const isPanelVisible = isUsable && !dismissed && !isVideoReady
  // Once the video is ready the panel is no longer visible, so with `videoOpen` false nothing is
  // shown. A checklist that was already complete at the start therefore stays hidden unless the
  // video is opened.
  const surface = isUsable && isVideoReady && list.videoOpen ? 'video' : isPanelVisible ? 'panel' : undefined

  useEffect(() => {
    // `markAutoOpened` sets `hasAutoOpened`, which stops this effect from reporting again when
    // `remainingCount` changes or the panel comes back after being hidden.
    if (!isPanelVisible || hasAutoOpened) return
    markAutoOpened()
    trackInProject('onboarding_checklist_shown', { remaining_task_count: remainingCount })
  }, [isPanelVisible, hasAutoOpened, markAutoOpened, remainingCount])

  // The wait mode lets the panel finish leaving before the video enters, since both use the same
  // corner. A card that is present at the first render appears without an entrance.
  return (
    <div className="absolute right-3 bottom-[38px] z-30">
      <AnimatePresence mode="wait" initial={false}>
        {surface && (
          <m.div key={surface} {...motion} className="origin-bottom-right">
            {surface === 'video' ? <ChecklistVideoCard onClose={list.closeVideo} /> : <ChecklistPanel list={list} />}
          </m.div>
        )}
      </AnimatePresence>
    </div>
  )
}

function ChecklistPanel({ list }: { list: ReturnType<typeof useOnboardingChecklistState> }) {
  const { completedAt, remainingCount, dismiss } = list
  const isNavigationDone = !!completedAt.changePhoto && !!completedAt.changeScene
  // The ratings section opens once both navigation tasks are done, unless a rating has already
  // been made with a shortcut.
  const ratings = useAutoExpandToggle(isNavigationDone, !!completedAt.rateWithShortcut)
  const swapArrowControls = useSwapArrowControls()
  return (
    <ChecklistCard
      entryIds={list.entryIds}
      completedAt={completedAt}
      isCelebrating={list.isComplete}
      ratingsExpanded={ratings.value}
      onToggleRatingsExpanded={ratings.toggle}
      onSwapArrowControls={swapArrowControls}
      onClose={() => {
        dismiss()
        trackInProject('onboarding_checklist_dismissed', {
          remaining_task_count: remainingCount,
          method: 'close_button',
        })
      }}
    />
  )
}

/**
 * Without bounce the card settles in its place and does not overshoot.
 */
const spring = { type: 'spring', bounce: 0 } as const
function useChecklistMotion(): MotionProps {
  if (usePrefersReducedMotion()) {
    const transition = { duration: 0.2, ease: 'easeOut' } as const
    return { initial: { opacity: 0 }, animate: { opacity: 1, transition }, exit: { opacity: 0, transition } }
  }
  const hidden = { opacity: 0, x: 28, scale: 0.96 }
  // The nested opacity setting overrides the spring for that property: the card is fully opaque
  // after 0.22 seconds while it still slides and grows.
  const enter = { ...spring, duration: 0.42, opacity: { duration: 0.22, ease: 'easeOut' } } as const
  const leave = { ...spring, duration: 0.26, opacity: { duration: 0.16, ease: 'easeIn' } } as const
  return {
    initial: hidden,
    animate: { opacity: 1, x: 0, scale: 1, transition: enter },
    exit: { ...hidden, transition: leave },
  }
}

const CELEBRATION_MS = 2000
/**
 * Returns true two seconds after `value` becomes true. There is no delay if it was true from the start, or with
 * `immediate`.
 */
function useDelayedFlag(value: boolean, immediate: boolean): boolean {
  // Starting from `value` skips the delay for a checklist that is complete at mount.
  const [isReady, setReady] = useState(value)
  useEffect(() => {
    // This also resets the flag when `value` becomes false, so the next completion waits the full
    // time again.
    if (!value || immediate) return setReady(value)
    const timer = setTimeout(setReady, CELEBRATION_MS, true)
    // Clearing the timer keeps an old one from setting the flag after `value` or `immediate` has
    // changed.
    return () => clearTimeout(timer)
  }, [value, immediate])
  // The flag is reset in an effect, one render late. Checking `value` as well makes the result
  // false at once.
  return value && isReady
}

/** Returns whether a section is expanded. It expands by itself when `trigger` becomes true. */
function useAutoExpandToggle(trigger: boolean, suppress: boolean) {
  // The section starts open if the trigger is already true and not suppressed. This is not
  // tracked, as nothing was toggled.
  const [value, setValue] = useState(trigger && !suppress)
  const [wasTriggered, setTriggered] = useState(trigger)
  const tell = (expanded: boolean, by: 'auto_expand' | 'chevron') =>
    trackInProject('onboarding_checklist_ratings_section_toggled', { expanded, trigger: by })
  useEffect(() => {
    // The effect runs after every render and acts when the trigger differs from the recorded one.
    // A section closed with the chevron thus stays closed until the trigger changes again.
    if (trigger === wasTriggered) return
    // The change is recorded even when it is suppressed, so a later change of `suppress` alone
    // does not open the section.
    setTriggered(trigger)
    if (!trigger || suppress) return
    setValue(true)
    tell(true, 'auto_expand')
  })
  const toggle = () => {
    setValue(!value)
    tell(!value, 'chevron')
  }
  return { value, toggle }
}

const { imageLeftRightFaceUpDown, imageUpDownFaceLeftRight } = ArrowControlSetting
function useSwapArrowControls() {
  const current = useSelector(selectArrowControlSetting)
  const { setArrowControlSetting } = usePreferenceActions()
  return () => {
    // Any setting other than `imageLeftRightFaceUpDown` switches to that one. The event reports
    // the setting after the swap, not the one before it.
    const isSideways = current === imageLeftRightFaceUpDown
    setArrowControlSetting(isSideways ? imageUpDownFaceLeftRight : imageLeftRightFaceUpDown)
    trackInProject('onboarding_checklist_arrow_controls_swapped', {
      arrow_controls: isSideways ? 'image_up_down_face_left_right' : 'image_left_right_face_up_down',
    })
  }
}
