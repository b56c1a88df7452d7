import { existsSync } from 'node:fs'
import { protocol } from './environment.ts'
import { mainMessages } from './messages.ts'
import { runtime } from './runtime.ts'
import { store } from './store.ts'

let pageIsReady = false
let pendingLink: string | undefined
let linkIsDelivered = false
let pendingFile: string | undefined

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
    if (pendingFile !== undefined) {
      mainMessages.send('create-project', pendingFile)
      pendingFile = undefined
    }
  })
}

export function openLink(link: string): void {
  if (!linkIsDelivered) pendingLink = link // once more after a reload: the first page may have been the sign-in
  if (pageIsReady) announceLink(link)
}

export function openFile(path: string): void {
  if (pageIsReady) mainMessages.send('create-project', path)
  else pendingFile = path
}

function openArguments(args: string[]): void {
  for (const argument of args) {
    if (argument.startsWith(`${protocol}:`)) openLink(argument)
    else if (existsSync(argument)) openFile(argument)
  }
}

function announceLink(link: string): void {
  mainMessages.send('deep-link-opened', link)
  if (link.includes('auth')) mainMessages.send('auth-token-received', link)
}
