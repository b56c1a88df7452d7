import type { EventEmitter } from 'node:events'

/**
 * What the application expects of the desktop. The main process knows the desktop only by these types, so another
 * runtime can take the place of the one in this folder.
 */
export interface Runtime extends EventEmitter<RuntimeEvents> {
  /** True when this is the only instance; otherwise the running one has been given our arguments. */
  lock(): Promise<boolean>
  path(name: PathName): string
  readonly locale: string
  /** The system draws a title bar above the page, with the buttons of the window. */
  readonly hasTitleBar: boolean
  /** Starts the program again, without what it was asked to open, once this process has ended. */
  relaunch(): void
  /** Asks the window to close; the program ends when it has. */
  quit(): void
  /** Ends at once, asking nobody. */
  exit(code?: number): never
  openWindow(options: WindowOptions): Promise<AppWindow>
  showOpenDialog(options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }>
  showMessage(options: MessageOptions): Promise<number>
  /** Web and mail addresses only. */
  openExternal(address: string): void
  reveal(path: string): void
  registerScheme(scheme: string): Promise<void>
}

export type PathName =
  'home' | 'appData' | 'userData' | 'logs' | 'temp' | 'desktop' | 'documents' | 'downloads' | 'pictures'

export interface RuntimeEvents {
  /** Another start handed over its arguments. */
  'second-instance': [args: string[]]
  'before-quit': []
  /** The program is ending; it waits for the work, but not for long. */
  'will-quit': [waitFor: (work: Promise<unknown> | undefined) => void]
  quit: [exitCode: number]
}

export interface WindowOptions {
  title: string
  /** CSS colours shown until the page has painted, by the system's appearance. */
  colours: { light: string; dark: string }
  bounds: Bounds
  minimum: { width: number; height: number }
  /** The folder of the built page. */
  page: string
  userAgentPrefix: string
  /** Text of a function that is called with the page's link to us, before any code of the page. */
  bridge(): Promise<string>
  onMessage(channel: string, args: unknown[]): void
  onRequest(channel: string, args: unknown[]): unknown
  /** Answers the page while it waits: for the few questions that have to be answered at once. */
  onQuestion(channel: string, args: unknown[]): unknown
  /** Where the browser leaves what it knows of its own crashes; nowhere when absent. */
  crashDumps?: string
}

/** What the bridge in the page gets from the runtime. */
export interface PageLink {
  send(channel: string, ...args: unknown[]): void
  invoke(channel: string, ...args: unknown[]): Promise<unknown>
  ask(channel: string, ...args: unknown[]): unknown
  on(channel: string, listener: (event: object, ...args: unknown[]) => void): void
  off(channel: string, listener: (event: object, ...args: unknown[]) => void): void
  /** The place on disk of a file that was dropped on the window. */
  pathOf(file: File): string
  /** Hears the keys that the page left alone. */
  onUnusedKey(listener: (event: KeyboardEvent) => void): void
}

export interface AppWindow extends EventEmitter<WindowEvents> {
  readonly address: string
  readonly focused: boolean
  /** False when the page has crashed, hangs, or shows something that is not the application. */
  canAnswer(): Promise<boolean>
  /** Why it cannot, for the log. */
  condition(): { rendererDestroyed: boolean; rendererCrashed: boolean; onErrorPage: boolean }
  send(channel: string, ...args: unknown[]): void
  load(address: string): Promise<void>
  reload(): void
  readonly place: WindowPlace
  focus(): void
  /** Among the programs of a Mac. */
  arrange(how: Arrangement): void
  edit(command: EditCommand): void
  toggleDeveloperTools(): void
  setZoom(factor: number): void
  /** Drags copies of these files to other programs, for as long as the button of the mouse is held. */
  dragFiles(files: string[], picture: DragPicture): Promise<void>
  clearData(): Promise<void>
  /** Where a tool can attach to the page; null unless the run was started for that. */
  debugAddress(): Promise<string | null>
  /** Closes without asking. */
  destroy(): void
}

/** Shown beside the pointer. Red, green, blue and nothing for each pixel of the screen, as base64. */
export interface DragPicture {
  width: number
  height: number
  carried: string
  /** Over a program that takes the files. */
  taken: string
}

export interface WindowPlace {
  bounds(): Promise<Bounds>
  setBounds(bounds: Bounds): Promise<void>
  displays(): Promise<Display[]>
  /** The colour profile of the screen that shows it; nothing where colours are fitted to it without our doing. */
  screenProfile(): Promise<Buffer | undefined>
  state(): Promise<WindowState>
  setState(state: WindowState): Promise<void>
}

export interface WindowEvents {
  /** A page of the application begins: nothing in it listens yet. */
  loading: []
  loaded: []
  failed: [code: string, description: string, address: string]
  /** Somebody wants to close the window. It stays until `destroy` is called. */
  close: []
  closed: []
  crashed: []
  focus: []
  blur: []
  'bounds-changed': [bounds: Bounds]
  'developer-tools': [open: boolean]
}

export type Bounds = { x: number; y: number; width: number; height: number }
export type Display = { bounds: Bounds; workArea: Bounds; primary: boolean }
export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'
export type Arrangement = 'hide' | 'hide others' | 'show all' | 'to front'
export type EditCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll'

export interface OpenDialogOptions {
  title?: string
  buttonLabel?: string
  defaultPath?: string
  properties?: ('openFile' | 'openDirectory' | 'multiSelections')[]
  filters?: { name: string; extensions: string[] }[]
}
export interface MessageOptions {
  message: string
  detail?: string
  buttons: string[]
}
