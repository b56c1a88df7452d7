import { appHistory } from '../../core/appHistory.ts'
import { observe } from '../../core/observe.ts'
import { isWorkRoute } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { openDraftProject } from '../../home/tabs/open.ts'
import type { ModalType } from '../../ui/modal/requests.ts'
import { hideModal, selectActiveModal } from '../../ui/modal/state.ts'
import { runDeepLink } from './deepLinks.ts'

/**
 * What the program is asked to open waits until somebody has signed in, and every question is answered; of several the
 * newest counts. It outlasts a page that is loaded anew.
 */
const waiting = { folder: 'folder-to-open', link: 'link-to-open' }

/** Nothing is lost when these close. */
const standAside: readonly ModalType[] = ['preferences', 'zen-mode', 'survey-mode']

export function openingWorkflow(store: AppStore): void {
  const open = () => openWhatWaits(store)
  tessaryApi.messages.on('create-project', (_, path) => {
    sessionStorage.setItem(waiting.folder, path)
    open()
  })
  tessaryApi.messages.on('deep-link-opened', (_, address) => {
    if (!URL.parse(address)?.searchParams.has('action')) return // a sign-in is heard elsewhere, and its token not kept
    sessionStorage.setItem(waiting.link, address)
    open()
  })
  appHistory.subscribe(() => queueMicrotask(open)) // the tab that leads there is there then
  observe(store, selectActiveModal, () => queueMicrotask(open))
}

let announced: Promise<unknown> | undefined
/** Says that links and folders may come. Those that have waited are here when it resolves: answers keep their order. */
export function announceReady(): Promise<unknown> {
  if (!announced) tessaryApi.messages.send('analytics-ready')
  return (announced ??= tessaryApi.getInstallId())
}

/** Gives the folder that the program was opened with, if it still waits. */
export const takeFolder = (): string | undefined => take(waiting.folder)

function take(key: string): string | undefined {
  const taken = sessionStorage.getItem(key) ?? undefined
  sessionStorage.removeItem(key)
  return taken
}

function openWhatWaits({ dispatch, getState }: AppStore): void {
  if (!Object.values(waiting).some(key => sessionStorage.getItem(key) !== null)) return
  if (!isWorkRoute(appHistory.getSnapshot().pathname)) return
  const modal = selectActiveModal(getState())
  if (modal && !standAside.includes(modal.type)) return
  if (modal) dispatch(hideModal())
  const path = takeFolder()
  const address = take(waiting.link)
  if (path) openDraftProject({ trigger: 'drag_drop', filePaths: [path] })
  if (address) runDeepLink(address)
}
