/*
 * Builds the toolbar buttons that switch between the grid, loupe and scenes views. They share one
 * component, which compares the current route with the route of its view to decide whether it is
 * active. The scenes button adds two things of its own: it stays disabled until the metadata of
 * the project has been read, and it may carry a dot that advertises the view.
 */
import { type ReactNode, useEffect } from 'react'
import { useSelector } from 'react-redux'
import { type ProjectView, routes, viewRoute } from '../../core/routes.ts'
import type { RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { hasEngagedWithScenesView } from '../../guidance/promptTracking.ts'
import { createdProjects } from '../../projects/creation.ts'
import { selectIsActiveProjectMetadataRead } from '../../projects/select.ts'
import { selectAssessmentProgress } from '../../projects/workflows/progress.ts'
import { ActiveToolbarUnderline } from '../../ui/buttons/ActiveToolbarUnderline.tsx'
import { ToolbarButton } from '../../ui/buttons/ToolbarButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ProgressLoaderBorder } from '../../ui/progress/ProgressLoaderBorder.tsx'
import { goToView } from '../../viewer/goToView.ts'
import { GridModeIcon, LoupeModeIcon, ScenesModeIcon, ScenesModeIconWithDot } from './viewModeIcons.tsx'

export const GridViewButton = () => <ViewModeButton view="grid" icon={GridModeIcon} />
export const LoupeViewButton = () => <ViewModeButton view="loupe" icon={LoupeModeIcon} />

/** The button for the scenes view. It is available once all capture times are known. */
export function ScenesViewButton() {
  const isWaiting = !useSelector(selectIsActiveProjectMetadataRead)
  const isInScenes = useSelector(selectRoute) === routes.projectOpenScenesView
  useEffect(() => {
    // Opening the view by whatever route counts as engagement, not just a click on this button.
    // The effect runs after the render, so the dotted icon can still be chosen in that render, but
    // it hides its dot while active.
    if (isInScenes) hasEngagedWithScenesView.set(true)
  }, [isInScenes])
  // The selector returns a boolean, so progress causes a new render here only when it crosses the
  // threshold. Exactly 50 percent is not enough.
  const isHalfAssessed = useSelector((state: RootState) => selectAssessmentProgress(state).percentComplete > 50)
  // The dot needs all three: more than half assessed, the scenes view not opened yet, and at least
  // two created projects. The last two are read during the render without a subscription.
  const isNews = isHalfAssessed && !hasEngagedWithScenesView.get() && createdProjects.get().length > 1
  return <ViewModeButton view="scenes" icon={isNews ? ScenesModeIconWithDot : ScenesModeIcon} isWaiting={isWaiting} />
}

/**
 * Each view needs an entry, since the button looks up its hint by view name.
 */
const hints = {
  grid: 'viewer.toast.suffix.enterGridView',
  scenes: 'viewer.toast.suffix.enterScenesView',
  loupe: 'viewer.toast.suffix.enterLoupeView',
} as const

interface ViewModeButtonProps {
  view: ProjectView
  icon: (props: { isActive: boolean }) => ReactNode
  isWaiting?: boolean
}

function ViewModeButton({ view, icon: Icon, isWaiting = false }: ViewModeButtonProps) {
  const { t } = useTranslation()
  const isActive = useSelector(selectRoute) === viewRoute(view)
  const label = t(`toolbar.button.viewMode.${view}`)
  // The name of the view yields both the text key and the command, so "grid" becomes "grid-view".
  // The tooltip withholds the command while the button waits, and the hint does so while the view
  // is already active.
  const command = `${view}-view`
  return (
    <ToolbarButton
      isActive={isActive}
      disabled={isWaiting}
      label={label}
      tooltipText={isWaiting ? t('toolbar.button.viewMode.scenesStillScanning') : label}
      tooltipShortcut={isWaiting ? undefined : command}
      tooltipWhenDisabled
      orientation="right"
      changingView
      shortcutHint={isActive ? undefined : command}
      shortcutHintSuffix={<Message id={hints[view]} />}
      onClick={() => goToView(view)}
    >
      <Icon isActive={isActive} />
      {isWaiting && <ProgressLoaderBorder />}
      {isActive && <ActiveToolbarUnderline />}
    </ToolbarButton>
  )
}
