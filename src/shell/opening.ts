import path from 'node:path'
import { inOneSpelling } from '../../platform/disk.ts'
import { protocol } from './environment.ts'
import { isDirectory } from './files/files.ts'
import { mainMessages } from './messages.ts'
import { runtime } from './runtime.ts'
import { store } from './store.ts'

let pageIsReady = false
/** What a page that listens is given; of several the newest. */
let pendingLink: string | undefined
let pendingFolder: string | undefined

/** Links, files and folders that the program is opened with, by this start or a second one. */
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
    handOver()
  })
}

/** The page has gone, or another one begins. */
export function awaitPage(): void {
  pageIsReady = false
}

/** A photograph stands for the shoot that it lies in. */
async function openFile(given: string): Promise<void> {
  const place = await inOneSpelling(given)
  const isFolder = await isDirectory(place).catch(() => true) // should it be gone, opening it will tell
  pendingFolder = isFolder ? place : path.dirname(place)
  handOver()
}

/** Once: the page keeps what it cannot open yet. */
function handOver(): void {
  if (!pageIsReady) return
  const [link, folder] = [pendingLink, pendingFolder]
  pendingLink = pendingFolder = undefined
  if (link !== undefined) {
    mainMessages.send('deep-link-opened', link)
    if (link.includes('auth')) mainMessages.send('auth-token-received', link)
  }
  if (folder !== undefined) mainMessages.send('create-project', folder)
}

function openArguments(args: string[]): void {
  for (const argument of args) {
    if (argument.startsWith(`${protocol}:`)) {
      pendingLink = argument
      handOver()
    } else void openFile(argument)
  }
}
