import { type ReactNode, useEffect } from 'react'
import { useSelector } from 'react-redux'
import { Outlet } from 'react-router'
import { selectFinElementSelected } from '../../images/select.ts'
import { OnboardingChecklistHost } from '../../onboarding/checklist/OnboardingChecklistHost.tsx'
import { FinView } from '../../panels/fin/FinView.tsx'
import { useMenuKey } from '../../panels/imageMenu/useMenuKey.ts'
import { ScenicTourPrompt } from '../../panels/toolbar/ScenicTourPrompt.tsx'
import { DisconnectedSourcePage } from '../../panels/views/DisconnectedSourcePage.tsx'
import { GridBreadcrumbHeader } from '../../panels/views/GridBreadcrumbHeader.tsx'
import { useIsSourceLost } from '../../panels/views/useIsSourceLost.ts'
import { postOpenActions } from '../../projects/postOpenActions.ts'
import { selectActiveProjectId, selectPostCreateProjectAction } from '../../projects/select.ts'
import { openShip } from '../../ship/commands.ts'
import { ShipProgressOverlay, useShipScreen } from '../../ship/views/progress/ShipProgressOverlay.tsx'
import { cn } from '../../ui/cn.ts'
import { OverPhotographs } from './OverPhotographs.tsx'
import { SideNav } from './SideNav.tsx'
import { SidePanels } from './SidePanels.tsx'
import { ViewToolbar } from './ViewToolbar.tsx'

/** The root of all project views. It stays mounted while the photographer switches between them. */
export function ProjectViewRoot() {
  const projectId = useSelector(selectActiveProjectId)
  useEffect(() => {
    if (projectId) postOpenActions.flush(projectId, 'onAfterOpen')
  }, [projectId])
  const isForEditing = useSelector(selectPostCreateProjectAction) === 'open_edit_modal'
  useEffect(() => {
    if (projectId && isForEditing) openShip('project_type_selection')
  }, [projectId, isForEditing])
  return (
    <ProjectFrame>
      <Outlet />
    </ProjectFrame>
  )
}

/** Everything around the photographs, in all views. */
export function ProjectFrame({ children }: { children: ReactNode }) {
  useMenuKey()
  const isLost = useIsSourceLost()
  const isAtEnd = useSelector(selectFinElementSelected)
  const shipScreen = useShipScreen()
  return (
    <div data-testid="project-view" tabIndex={-1} className="relative h-full outline-none">
      <div inert={!!shipScreen} className="flex h-full flex-col">
        <ViewToolbar />
        {isLost ? (
          <div className="flex min-h-0 grow flex-col">
            <GridBreadcrumbHeader />
            <DisconnectedSourcePage />
          </div>
        ) : (
          <div className="relative flex min-h-0 grow">
            <div className="min-w-0 grow">{children}</div>
            <div className="relative w-0">
              <OnboardingChecklistHost />
            </div>
            <div className={cn('flex shrink-0', isAtEnd && 'invisible')}>
              <SidePanels />
              <SideNav />
            </div>
            {isAtEnd && <FinView />}
            <OverPhotographs />
            <ScenicTourPrompt />
          </div>
        )}
      </div>
      {shipScreen && <ShipProgressOverlay screen={shipScreen} />}
    </div>
  )
}
