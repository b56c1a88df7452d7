import path from 'node:path'
import { protocol } from './environment.ts'
import { isDirectory } from './files.ts'
import { mainMessages } from './messages.ts'
import { runtime } from './runtime.ts'
import { store } from './store.ts'

let pageIsReady = false
let pendingLink: string | undefined
let linkIsDelivered = false
let pendingFolder: string | undefined

/** Links, files and folders that the program is opened with, by this start or a second one. */
export function initOpening(args: string[]): void {
  openArguments(args)
  runtime.on('second-instance', others => {
    openArguments(others)
    const window = store.getMainWindow()
    window?.state().then(
      state => (state === 'minimized' ? window.setState('normal') : undefined),
      () => {},
    )
    window?.focus()
  })
  mainMessages.on('analytics-ready', () => {
    const wasReady = pageIsReady
    pageIsReady = true
    if (pendingLink !== undefined && !linkIsDelivered) {
      linkIsDelivered = true
      if (wasReady) mainMessages.send('deep-link-opened', pendingLink)
      else announceLink(pendingLink)
    }
    if (pendingFolder !== undefined) {
      mainMessages.send('create-project', pendingFolder)
      pendingFolder = undefined
    }
  })
}

export function openLink(link: string): void {
  if (!linkIsDelivered) pendingLink = link // once more after a reload: the first page may have been the sign-in
  if (pageIsReady) announceLink(link)
}

/** A photograph stands for the shoot that it lies in. */
export async function openFile(place: string): Promise<void> {
  const isFolder = await isDirectory(place).catch(() => true) // should it be gone, opening it will tell
  const folder = isFolder ? place : path.dirname(place)
  if (pageIsReady) mainMessages.send('create-project', folder)
  else pendingFolder = folder
}

function openArguments(args: string[]): void {
  for (const argument of args) {
    if (argument.startsWith(`${protocol}:`)) openLink(argument)
    else void openFile(argument)
  }
}

function announceLink(link: string): void {
  mainMessages.send('deep-link-opened', link)
  if (link.includes('auth')) mainMessages.send('auth-token-received', link)
}
