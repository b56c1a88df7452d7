/*
 * Puts the app together: the store and the translations surround a router that lives in memory,
 * and a frame surrounds each screen. The active project in the store decides the screen: the frame
 * navigates when its id changes, and the subscription reports the resulting path back to the
 * store.
 */
import { useEffect } from 'react'
import { Provider, useSelector } from 'react-redux'
import { createMemoryRouter, Outlet, RouterProvider } from 'react-router'
import { ProjectsHome } from '../projects/views/ProjectsHome.tsx'
import { UpdateReadyListener } from '../shell/views/UpdateReadyListener.tsx'
import { UiHostProvider } from '../ui/host.tsx'
import { LocalizationProvider } from '../ui/locales/LocalizationProvider.tsx'
import { ModalHost } from '../ui/modal/ModalHost.tsx'
import { ThemeRoot } from '../ui/ThemeRoot.tsx'
import { ToastIpcBridge } from '../ui/toasts/ToastIpcBridge.tsx'
import { ProjectView } from '../viewer/views/ProjectView.tsx'
import { appStore, type RootState } from './store.ts'
import { routeChanged } from './surroundings.ts'
import { uiHost } from './uiHost.ts'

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
// This runs at each change of the router's state, so the same path may be dispatched more than
// once. The initial path is reported only through the first navigation of `Frame`.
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

function Frame() {
  const projectId = useSelector((state: RootState) => state.projects.activeProjectId)
  // `void` drops the promise, since an effect may return only a cleanup function. Replacing the
  // entry keeps the history from growing with each project.
  useEffect(() => void router.navigate(projectId ? '/project/loupe' : '/projects', { replace: true }), [projectId])
  return (
    <UiHostProvider host={uiHost}>
      <ThemeRoot>
        <div className="fixed inset-0 bg-backgroundGray text-gumboot dark:bg-tui dark:text-arcticFox">
          <Outlet />
        </div>
        <ToastIpcBridge />
        <ModalHost />
        <UpdateReadyListener />
      </ThemeRoot>
    </UiHostProvider>
  )
}
