import { appHistory } from '../../core/appHistory.ts'
import { isWorkRoute } from '../../core/routes.ts'
import { openDraftProject } from '../../home/tabs/open.ts'
import { runDeepLink } from './deepLinks.ts'

/** What the program is asked to open waits until somebody has signed in; of several the newest counts. */
let folder: string | undefined
let link: string | undefined

export function openingWorkflow(): void {
  tessaryApi.messages.on('create-project', (_, path) => {
    folder = path
    openWhatWaits()
  })
  tessaryApi.messages.on('deep-link-opened', (_, address) => {
    link = address
    openWhatWaits()
  })
  appHistory.subscribe(openWhatWaits)
}

let announced: Promise<unknown> | undefined
/** Says that links and folders may come. Those that have waited are here when it resolves: answers keep their order. */
export function announceReady(): Promise<unknown> {
  if (!announced) tessaryApi.messages.send('analytics-ready')
  return (announced ??= tessaryApi.getInstallId())
}

/** Gives the folder that the program was opened with, if it still waits. */
export function takeFolder(): string | undefined {
  const taken = folder
  folder = undefined
  return taken
}

function openWhatWaits(): void {
  if (!isWorkRoute(appHistory.getSnapshot().pathname)) return
  const path = takeFolder()
  const address = link
  link = undefined
  if (path) openDraftProject({ trigger: 'drag_drop', filePaths: [path] })
  if (address) runDeepLink(address)
}
