import { appHistory } from '../../core/appHistory.ts'
import { observe } from '../../core/observe.ts'
import { isWorkRoute } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { openDraftProject } from '../../home/tabs/open.ts'
import type { ModalType } from '../../ui/modal/requests.ts'
import { hideModal, selectActiveModal } from '../../ui/modal/state.ts'
import { runDeepLink } from './deepLinks.ts'

/**
 * The folder and the link that the program was asked to open. They wait until somebody has signed in and no dialog
 * needs an answer. Only the latest of each is kept, even when the page is reloaded.
 */
const waiting = { folder: 'folder-to-open', link: 'link-to-open' }

/** Dialogs that can be closed without losing anything. */
const closableDialogs: readonly ModalType[] = ['preferences', 'zen-mode', 'survey-mode']

export function openingWorkflow(store: AppStore): void {
  const open = () => openPendingRequest(store)
  tessaryApi.messages.on('create-project', (_, path) => {
    sessionStorage.setItem(waiting.folder, path)
    open()
  })
  tessaryApi.messages.on('deep-link-opened', (_, address) => {
    // links for signing in are handled elsewhere, and their token must not be stored
    if (!URL.parse(address)?.searchParams.has('action')) return
    sessionStorage.setItem(waiting.link, address)
    open()
  })
  appHistory.subscribe(() => queueMicrotask(open)) // waits until the tab for the new route exists
  observe(store, selectActiveModal, () => queueMicrotask(open))
}

let announced: Promise<unknown> | undefined
/**
 * Tells the main process that links and folders can be opened. When it resolves, those that were waiting have arrived,
 * because answers keep their order.
 */
export function announceReady(): Promise<unknown> {
  if (!announced) tessaryApi.messages.send('analytics-ready')
  return (announced ??= tessaryApi.getInstallId())
}

/** Returns the folder that the program was opened with, if it has not been opened yet. */
export const takeFolder = (): string | undefined => take(waiting.folder)

function take(key: string): string | undefined {
  const taken = sessionStorage.getItem(key) ?? undefined
  sessionStorage.removeItem(key)
  return taken
}

function openPendingRequest({ dispatch, getState }: AppStore): void {
  if (!Object.values(waiting).some(key => sessionStorage.getItem(key) !== null)) return
  if (!isWorkRoute(appHistory.getSnapshot().pathname)) return
  const modal = selectActiveModal(getState())
  if (modal && !closableDialogs.includes(modal.type)) return
  if (modal) dispatch(hideModal())
  const path = takeFolder()
  const address = take(waiting.link)
  if (path) openDraftProject({ trigger: 'drag_drop', filePaths: [path] })
  if (address) runDeepLink(address)
}
