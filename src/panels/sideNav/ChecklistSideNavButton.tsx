/*
 * Shows one button with two roles: it opens and closes the checklist while tasks remain, and the
 * video once they are complete. The shared checklist state decides both the look and what a click
 * does, and each change is followed by its own analytics event.
 */
import { Clapperboard, Compass } from 'lucide-react'
import { trackInProject } from '../../analytics/events/track.ts'
import { useOnboardingChecklistState } from '../../onboarding/checklist/useOnboardingChecklistState.ts'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { SideNavDivider } from './SideNavButton.tsx'

/** The button that shows the checklist. When all tasks are done, it shows the video about culling. */
export function ChecklistSideNavButton() {
  const { t } = useTranslation()
  const list = useOnboardingChecklistState()
  const { isComplete, isHeldMinimised, remainingCount: remaining_task_count } = list
  // The divider belongs to the same output, so it disappears together with the button.
  if (list.isLoading || !list.isEnabled) return null
  // Being held minimised overrides everything else and counts as closed, so a click then takes one
  // of the opening branches.
  const isOpen = !isHeldMinimised && (isComplete ? list.videoOpen : !list.dismissed)
  // Once complete, the label is the same whether the video is open or closed.
  const label = t(`onboardingChecklist.button.tooltip.${isComplete ? 'video' : isOpen ? 'hide' : 'show'}`)

  // The branches rely on isOpen from the same render, so the click does the opposite of what the
  // button shows. The reported count also comes from that render.
  function toggle(): void {
    if (isComplete && isOpen) {
      list.closeVideo()
      trackInProject('onboarding_checklist_video_closed', { method: 'sidenav_button' })
    } else if (isComplete) {
      list.openVideo()
      trackInProject('onboarding_checklist_video_opened', { trigger: 'sidenav_button' })
    } else if (isOpen) {
      list.dismiss()
      trackInProject('onboarding_checklist_dismissed', { remaining_task_count, method: 'sidenav_button' })
    } else {
      list.open()
      trackInProject('onboarding_checklist_opened', { remaining_task_count })
    }
  }
  return (
    <>
      <SideNavDivider />
      <ToolbarButton
        data-testid="checklist-button"
        isActive={isOpen}
        label={label}
        tooltipText={label}
        onClick={toggle}
      >
        {isComplete ? (
          <Clapperboard size={18} strokeWidth={1.5} />
        ) : (
          <Compass size={18} strokeWidth={1.5} fill={isOpen ? 'currentColor' : 'none'} fillOpacity={0.25} />
        )}
        {!isComplete && !isOpen && (
          <span className="absolute -top-0.5 -right-0.5 flex size-4 items-center justify-center rounded-full bg-mohua font-bold text-10 text-wani">
            {remaining_task_count}
          </span>
        )}
        {!isComplete && isOpen && <span className="absolute inset-y-0 -right-1 w-[2px] bg-gumboot dark:bg-arcticFox" />}
      </ToolbarButton>
    </>
  )
}
