import { useEffect } from 'react'
import { Provider, useSelector } from 'react-redux'
import { createMemoryRouter, Outlet, RouterProvider } from 'react-router'
import { selectEffectiveTheme } from '../commands/select.ts'
import { ProjectsHome } from '../projects/views/ProjectsHome.tsx'
import { type UiHost, UiHostProvider } from '../ui/host.tsx'
import { LocalizationProvider } from '../ui/locales/LocalizationProvider.tsx'
import { ThemeRoot } from '../ui/ThemeRoot.tsx'
import { ToastHost } from '../ui/toasts/ToastHost.tsx'
import { ProjectView } from '../viewer/views/ProjectView.tsx'
import { appStore, type RootState } from './store.ts'
import { routeChanged } from './surroundings.ts'

const router = createMemoryRouter(
  [
    {
      element: <Frame />,
      children: [
        { path: '/projects', element: <ProjectsHome /> },
        { path: '/project/loupe', element: <ProjectView /> },
      ],
    },
  ],
  { initialEntries: ['/projects'] },
)
router.subscribe(({ location }) => appStore.dispatch(routeChanged(location.pathname)))

export function App() {
  return (
    <Provider store={appStore}>
      <LocalizationProvider>
        <RouterProvider router={router} />
      </LocalizationProvider>
    </Provider>
  )
}

const host: Partial<UiHost> = { useTheme: () => useSelector(selectEffectiveTheme) }

function Frame() {
  const projectId = useSelector((state: RootState) => state.projects.activeProjectId)
  useEffect(() => void router.navigate(projectId ? '/project/loupe' : '/projects', { replace: true }), [projectId])
  return (
    <UiHostProvider host={host}>
      <ThemeRoot>
        <div className="fixed inset-0 bg-backgroundGray text-gumboot dark:bg-tui dark:text-arcticFox">
          <Outlet />
        </div>
        <ToastHost />
      </ThemeRoot>
    </UiHostProvider>
  )
}
