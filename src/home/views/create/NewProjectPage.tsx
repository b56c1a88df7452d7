/*
 * Frames the nested routes of project creation: the outlet renders the current step in a centred
 * column, with a back button above it. The steps receive their parameters through the router's
 * location state, which the hook here reads back as one object. Going back also blurs the tab and
 * cancels the creation in the store, unless the parameters carry an ingest payload.
 */
import { Outlet, useLocation } from 'react-router'
import { appHistory } from '../../../core/appHistory.ts'
import { appStore } from '../../../core/store.ts'
import type { CreateProjectParams } from '../../../projects/model/creation.ts'
import { cancelProjectCreation } from '../../../projects/state.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { RoundBackButton } from '../../../ui/buttons/RoundBackButton.tsx'

/** Returns what the previous page has passed on. */
export const useCreateProjectParams = (): CreateProjectParams => useLocation().state ?? {}

/** The frame around the pages of project creation. */
export function NewProjectPage() {
  // A visit without location state gives an empty object, so both values are undefined: the button
  // then depends on the history alone, and cancel runs to its end.
  const { creatingFirstProject, ingestPayload } = useCreateProjectParams()
  const cancel = () => {
    if (ingestPayload) return // goes back to the page where the photographs were chosen
    tabManager.blur({ trigger: 'back_button_during_project_creation' })
    appStore.dispatch(cancelProjectCreation())
  }
  return (
    <div className="relative flex h-full flex-col overflow-y-auto bg-arcticFox dark:bg-tui">
      {appHistory.canGoBack && !creatingFirstProject && (
        <RoundBackButton variant="pukeko" outlined={false} className="ml-1" onBack={cancel} />
      )}
      <main className="m-auto flex w-full flex-col items-center px-24 py-20 text-center">
        <Outlet />
      </main>
    </div>
  )
}

export const CreationTitle = ({ children }: { children: React.ReactNode }) => (
  <h1 className="max-w-200 text-balance font-light text-38 leading-tight">{children}</h1>
)
