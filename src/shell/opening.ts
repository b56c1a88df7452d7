import { inOneSpelling } from '../../platform/disk.ts'
import { protocol } from './environment.ts'
import { mainMessages } from './messages.ts'
import { runtime } from './runtime.ts'
import { store } from './store.ts'

let pageIsReady = false
/** The latest link and file that the page has not received yet. */
let pendingLink: string | undefined
let pendingFile: string | undefined

/** Opens the links, files and folders that the program is started with, including by a second start. */
export function initOpening(args: string[]): void {
  openArguments(args)
  runtime.on('second-instance', others => {
    openArguments(others)
    const window = store.getMainWindow()
    window?.place.state().then(
      state => (state === 'minimized' ? window.place.setState('normal') : undefined),
      () => {},
    )
    window?.focus()
  })
  mainMessages.on('analytics-ready', () => {
    pageIsReady = true
    sendPendingToPage()
  })
}

/** The page has closed or is loading again. */
export function markPageNotReady(): void {
  pageIsReady = false
}

/** Opens a folder, or the folder that contains a photograph. */
async function openFile(given: string): Promise<void> {
  pendingFile = await inOneSpelling(given)
  sendPendingToPage()
}

/** Passes each link and file on only once. The page keeps what it cannot open yet. */
function sendPendingToPage(): void {
  if (!pageIsReady) return
  const [link, file] = [pendingLink, pendingFile]
  pendingLink = pendingFile = undefined
  if (link !== undefined) {
    mainMessages.send('deep-link-opened', link)
    if (link.includes('auth')) mainMessages.send('auth-token-received', link)
  }
  if (file !== undefined) mainMessages.send('create-project', file)
}

function openArguments(args: string[]): void {
  for (const argument of args) {
    if (argument.startsWith(`${protocol}:`)) {
      pendingLink = argument
      sendPendingToPage()
    } else void openFile(argument)
  }
}
