import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import { Outlet } from 'react-router'
import { postOpenActions } from '../../projects/postOpenActions.ts'
import { selectActiveProjectId } from '../../projects/select.ts'

/** Stays while the photographer goes from one view of a project to another. */
export function ProjectViewRoot() {
  const projectId = useSelector(selectActiveProjectId)
  useEffect(() => {
    if (projectId) postOpenActions.flush(projectId, 'onAfterOpen')
  }, [projectId])
  return (
    <div data-testid="project-view" tabIndex={-1} className="h-full outline-none">
      <Outlet />
    </div>
  )
}
