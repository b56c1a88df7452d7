import type { DragPicture, OpenDialogOptions } from '../../platform/runtime/types.ts'

/**
 * Everything that the page and the main process can say to each other. What is not listed here is not carried: the
 * bridge checks it in the page, the main process checks it again. Adding a message is adding a line.
 */

/** Messages from the page, sent with `tessaryApi.messages.send`. */
export const pageToMain = {
  'window/bring-to-front': message(),
  'confirm-app-quit': message<[how?: 'reload']>(),
  /** The first screen is usable, and links and files may be handed over. Once for each load of the page. */
  'analytics-ready': message(),
  /** A page that starts later than the engine was given up has to hear of it too. */
  'engine-awaited': message(),
  'update-online-status': message<[online: boolean]>(),
  /** A drag has begun in the page, which leaves it to the main process to take these files to other programs. */
  ondragstart: message<[paths: string[], picture: DragPicture]>(),
  'open-with-finder': message<[path: string]>(),
  'restart-app': message(),
  /** The disk is full, and the window is about to go with decisions that nobody has kept. */
  'use-reserve': message(),
  'purge-database': message(),
  'restart-and-install-update': message(),
  /** Stays in the bridge, which answers the keys of the menu. */
  'update-system-menu-state': message<[items: MenuItem[]]>(),
  'html-system-menu-item-clicked': message<[action: string, more?: Partial<Omit<MenuAction, 'action'>>]>(),
  'do-support-pack-lite-upload': message<[{ signedS3Url: string; silent: boolean }]>(),
  'clear-app-data-cache': message(),
  'deferrer-update': message(),
  'set-app-active-state': message<[{ appState: 'active' | 'inactive' }]>(),
  'download-support-pack': message(),
  /** A failure of the page, for the makers. */
  'report-crash': message<[message: string, details: Record<string, unknown>]>(),
  /** The photographer's choice: the next window begins in its colours. */
  'theme-chosen': message<[theme: 'light' | 'dark' | 'system']>(),
}

/** Messages to the page, heard with `tessaryApi.messages.on`. */
export const mainToPage = {
  /** The same before the page alone begins anew. */
  'confirm-app-quit': message<[how?: 'reload']>(),
  'log-out': message(),
  /** An update is installed, and the window goes in a moment. */
  'app-restarting': message(),
  'window-blurred': message<[{ hasOwnDialog: boolean }]>(),
  'window-focused': message(),
  'auth-token-received': message<[link: string]>(),
  'quorrin-crashed': message<[{ retryCount: number }]>(),
  'deep-link-opened': message<[link: string]>(),
  'create-project': message<[path: string]>(),
  /** `folder`: it lies there, since the cloud is on this machine. */
  'support-pack-lite-upload-finished': message<[success: boolean, folder?: string]>(),
  'system-menu-item-clicked': message<[MenuAction]>(),
  /** Pictures drawn before show other colours than those that come now. */
  'screen-colours-changed': message(),
  'show-toast': message<[messageId: string, kind?: 'success' | 'info' | 'error', options?: ToastOptions]>(),
  'clear-toast': message<[id: string]>(),
  'devtools-toggled': message<[open: boolean]>(),
  'tessary-update-ready': message<[deferred: boolean | undefined, modalShownCount: number]>(),
  'auto-updater-analytics': message<[{ topic: `auto_update_${string}`; data: Record<string, unknown> }]>(),
}

/** Requests of the bridge itself; the page reaches them through the members of `tessaryApi`. */
export const requests = {
  'app.getPath': request<[name: string], string>(),
  'app.getVersion': request<[], string>(),
  'app.openOrvelle': request<[], void>(),
  'dialog.showOpenDialog': request<[options: OpenDialogOptions], { canceled: boolean; filePaths: string[] }>(),
  'feature-flags-read': request<[], Record<string, unknown>>(),
  'feature-flags-write': request<[flags: Record<string, unknown>], string | undefined>(),
  'keyboard-preferences-read': request<[], Record<string, string>>(),
  'keyboard-preferences-write': request<[preferences: Record<string, string>], string | undefined>(),
  'util.openSystemPreferences': request<[pane: string, anchor?: string], void>(),
  'util.zoomFactor': request<[factor: number], void>(),
  'util.zoomLevel': request<[level: number], void>(),
  'protect-text': request<[text: string], string>(),
  /** Nothing when the text was protected by another user or machine. */
  'unprotect-text': request<[text: string], string | undefined>(),

  'get-file-modified-time': request<[path: string], Result<Date>>(),
  'get-files-from-path': request<[folder: string], Result<string[]>>(),
  'files-among': request<[places: string[]], string[]>(),
  'check-path': request<[path: string], boolean>(),
  'sum-file-sizes': request<[paths: string[]], Result<number>>(),
  'delete-xmp-files': request<[folder: string], Result<number>>(),
  'transfer-files': request<
    [transfers: FileTransfer[], operation: 'copy' | 'move', options: TransferOptions & { updateChannel?: string }],
    TransferResult[]
  >(),
  'get-image-rotation': request<[address: string], number | undefined>(),

  'get-install-id': request<[], string>(),
  'run-information-exists': request<[], boolean>(),
  'run-information-read': request<[], Record<string, boolean>>(),
  'run-information-add': request<[version: string], void>(),
  'system-info': request<[name: string], unknown>(),
  'is-low-end-machine': request<[], boolean>(),
  'installed-photo-apps': request<[], Result<InstalledPhotoApp[], []>>(),

  'ship-to-lightroom-classic': request<[given: ShipToLightroomClassic, updateChannel: string], void>(),
  'ship-to-lightroom-cc': request<[given: ShipToProgram], void>(),
  'open-with-application': request<[given: Pick<ShipToProgram, 'appPath' | 'files'>], void>(),
  'ship-to-capture-one': request<[files: string[], appPath: string], void>(),
  'create-lightroom-catalog': request<[catalog: string, version: string], void>(),
  'has-sample-catalog': request<[version: string], boolean>(),
  'get-open-lightroom-catalog': request<[pid?: string | null], string | false>(),
  'list-lightroom-catalogs': request<[], string[]>(),
}

/** Questions that the page waits for, so only for what answers at once. */
export const questions = {
  'is-directory': request<[path: string], boolean>(),
}

/** One-way messages of the bridge itself. */
export const bridgeMessages = {
  log: message<[level: 'info' | 'warn' | 'error', ...data: unknown[]]>(),
}

/** Channels that exist only while a call runs: the name, a hyphen and a UUID. To the page progress, back a cancel. */
export const perCallChannels = {
  'transfer-files-progress': message<[{ count: number }]>(),
  'ship-progress': message<[code: ShipProgressCode, handoff?: ShipHandoff]>(),
}

export type PageToMain = Arguments<typeof pageToMain>
export type MainToPage = Arguments<typeof mainToPage>
export type BridgeMessages = Arguments<typeof bridgeMessages>
export type Requests = typeof requests
export type Questions = typeof questions
export type PerCall = Arguments<typeof perCallChannels>

/** [null, value], or [what went wrong, null]. */
export type Result<Value, Nothing = null> = [error: null, value: Value] | [error: Error, value: Nothing]

/** What the main process does itself when the menu asks for it. Every other action comes back to the page. */
export const mainMenuActions = [
  'RELOAD',
  'OPEN_ABOUT',
  'QUIT',
  'CHECK_FOR_UPDATES',
  'SIGN_OUT',
  'TOGGLE_FULLSCREEN',
  'MAXIMIZE_WINDOW',
  'MINIMIZE_WINDOW',
  'HIDE_APP',
  'HIDE_OTHER_APPS',
  'SHOW_ALL_APPS',
  'BRING_ALL_TO_FRONT',
  'OPEN_LESSONS',
  'OPEN_HELP',
  'DOWNLOAD_SUPPORT_PACK',
  'SYSTEM_UNDO',
  'SYSTEM_REDO',
  'SYSTEM_COPY',
  'SYSTEM_CUT',
  'SYSTEM_PASTE',
  'SYSTEM_SELECT_ALL',
  'TOGGLE_DEV_TOOLS',
] as const

export interface MenuItem {
  label?: string
  type?: 'normal' | 'separator' | 'checkbox' | 'radio'
  accelerator?: string
  enabled?: boolean
  checked?: boolean
  action?: string
  payload?: unknown
  submenu?: MenuItem[]
}
export interface MenuAction {
  action: string
  payload?: unknown
  accelerator?: string
  triggeredByAccelerator?: boolean
}
export interface ToastOptions {
  id?: string
  persistent?: boolean
  values?: Record<string, string | number>
  url?: string
  urlText?: string
}
export interface FileTransfer {
  assetId: string
  origin: string
  destination: string
  type: string
  /** The image's main file, not a sidecar. */
  isRootAssetFile: boolean
  /** What was read of it: another file may have its name by now, and stays. */
  stamp?: string
}
export interface TransferOptions {
  operationChunkSize?: number
  _existingDestinationFiles?: string[]
}
export type TransferResult =
  { type: 'success'; data: FileTransfer } | { type: 'failure'; data: FileTransfer; error: Error | 'cancelled' }
export interface ShipToProgram {
  /** Where the program lies. */
  appPath: string
  files: string[]
  /** It is given the folder, not thousands of files. */
  shipAllImages: boolean
  projectPath: string
}
export interface ShipToLightroomClassic extends ShipToProgram {
  /** Empty: the one that is open, or was used last. */
  lrCatalogPath: string
  shipWithPlugin: boolean
}
/** How Lightroom Classic takes it, in the order in which it can happen. */
export type ShipProgressCode =
  | 'bad-command-open-catalog'
  | 'awaiting-shutdown'
  | 'bad-command-lightroom-status'
  | 'unresponsive-shutdown'
  | 'failed-shutdown'
  | 'completed-shutdown'
  | 'jogging-start'
  | 'awaiting-start'
  | 'unresponsive-start'
  | 'failed-start'
  | 'bad-command-open-ship'
  | 'ship-command-sent-successfully'
export interface ShipHandoff {
  /** How many of the photographs are there. */
  shipImageCount: number
}
export interface InstalledPhotoApp {
  id: string
  path: string
  fileName: string
  version: string
}

type Message<Args extends unknown[]> = { readonly args?: Args }
type Request<Args extends unknown[], Answer> = { readonly call?: (...args: Args) => Answer }
type Arguments<Channels> = { [Name in keyof Channels]: Channels[Name] extends Message<infer Args> ? Args : never }
export type Call<Channel> = Channel extends Request<infer Args, infer Answer> ? (...args: Args) => Answer : never

function message<Args extends unknown[] = []>(): Message<Args> {
  return {}
}
function request<Args extends unknown[], Answer>(): Request<Args, Answer> {
  return {}
}
