import { Outlet } from 'react-router'

/** Stays while the photographer goes from one view of a project to another. */
export function ProjectViewRoot() {
  return (
    <div data-testid="project-view" className="h-full">
      <Outlet />
    </div>
  )
}
