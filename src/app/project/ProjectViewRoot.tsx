import { type ReactNode, useEffect } from 'react'
import { useSelector } from 'react-redux'
import { Outlet } from 'react-router'
import { postOpenActions } from '../../projects/postOpenActions.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { SideNav } from './SideNav.tsx'
import { SidePanels } from './SidePanels.tsx'
import { ViewToolbar } from './ViewToolbar.tsx'

/** Stays while the photographer goes from one view of a project to another. */
export function ProjectViewRoot() {
  const projectId = useSelector(selectActiveProjectId)
  useEffect(() => {
    if (projectId) postOpenActions.flush(projectId, 'onAfterOpen')
  }, [projectId])
  return (
    <ProjectFrame>
      <Outlet />
    </ProjectFrame>
  )
}

/** What stands around the photographs in every view. */
export const ProjectFrame = ({ children }: { children: ReactNode }) => (
  <div data-testid="project-view" tabIndex={-1} className="flex h-full flex-col outline-none">
    <ViewToolbar />
    <div className="flex min-h-0 grow">
      <div className="relative min-w-0 grow">{children}</div>
      <SidePanels />
      <SideNav />
    </div>
  </div>
)
