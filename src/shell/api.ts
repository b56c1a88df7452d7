import type { OpenDialogOptions } from '../../platform/runtime/types.ts'
import type {
  FileTransfer,
  InstalledPhotoApp,
  MainToPage,
  PageToMain,
  Result,
  ShipHandoff,
  ShipProgressCode,
  ShipToLightroomClassic,
  ShipToProgram,
  TransferOptions,
  TransferResult,
} from './channels.ts'
import type { PageEnvironment } from './environment.ts'

declare global {
  interface Window {
    /** The page's only way to the main process, the files and the system. */
    tessaryApi: TessaryApi
  }
  var tessaryApi: TessaryApi
}

export interface TessaryApi {
  app: {
    getPath(name: string): Promise<string>
    /** Known after `init`. */
    readonly version: string | undefined
    openOrvelle(): Promise<void>
  }
  computerName: string
  dialog: { showOpenDialog(options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }> }
  environment: PageEnvironment
  fileHelper: {
    /** Answers at once, and the page stands still until then: for one path. Throws when nothing is there. */
    isDirectory(path: string): boolean
    getInstalledPhotoApps(): Promise<Result<InstalledPhotoApp[], []>>
    /** The place on disk of a dropped file. */
    getFilePath(file: File): string
    path: HostPath
  }
  /** The EXIF orientation code of a picture that the engine has delivered. */
  getImageRotation(address: string): Promise<number | undefined>
  getInstallId(): Promise<string>
  messages: GuardedMessages
  keyboardPreferences: FileOf<Record<string, string>>
  featureFlags: FileOf<Record<string, unknown>> & { hasFlag(name: string): unknown }
  log: Record<'info' | 'warn' | 'error', (message: string, ...data: unknown[]) => void>
  runManager: {
    isFirstRunForVersion(version: string): Promise<boolean>
    notifyVersionHasRun(version: string): Promise<void>
    isFirstRun(): boolean
    initRunManager(): Promise<void>
  }
  systemInfoHelper: { systemInfo: SystemInformation; is25thPercentileMachine(): Promise<boolean> }
  util: {
    openSystemPreferences(pane: string, anchor?: string): Promise<void>
    setZoomFactor(factor: number): Promise<void>
    setZoomLevel(level: number): Promise<void>
  }
  fileSystem: {
    getFileModifiedTime(path: string): Promise<Result<Date>>
    getFilesFromPath(folder: string): Promise<Result<string[]>>
    /** Which of these are files; what is not there is none. */
    getFilesAmong(paths: readonly string[]): Promise<string[]>
    checkPathExists(path: string): Promise<boolean>
    sumFileSizes(paths: string[]): Promise<Result<number>>
    deleteXmpFiles(folder: string): Promise<Result<number>>
    transferFiles(
      transfers: FileTransfer[],
      operation: 'copy' | 'move',
      options: TransferOptions & {
        onProgress?: (progress: { count: number }) => void
        subscribeToAbort: (cancel: () => void) => void
      },
    ): Promise<TransferResult[]>
  }
  /** Starts editing programs. Only macOS has launchers; the catalog that is open is nowhere else known either. */
  shipHelper: {
    /** Ends without a word when it is cancelled. */
    shipToLightroomClassic(
      given: ShipToLightroomClassic & {
        progressCallback: (code: ShipProgressCode, handoff?: ShipHandoff) => void
        signal: AbortSignal
      },
    ): Promise<void>
    shipToLightroomCC(given: ShipToProgram): Promise<void>
    openWithApplication(given: Pick<ShipToProgram, 'appPath' | 'files'>): Promise<void>
    shipImagesToCaptureOne(files: string[], appPath: string): Promise<void>
    createLightroomClassicCatalog(catalog: string, version: string): Promise<void>
    /** Whether a new catalog can be made for this version of Lightroom Classic. */
    hasSampleCatalog(version: string): Promise<boolean>
    getOpenLightroomCatalog(pid?: string | null): Promise<string | false>
    /** Those that the system's own search knows, the latest first. */
    listLightroomCatalogs(): Promise<string[]>
  }
  /** Keeps secrets unreadable on disk. */
  secrets: { protect(text: string): Promise<string>; unprotect(text: string): Promise<string | undefined> }
  /** To be awaited before `version`, `hasFlag` and `isFirstRun` are read. */
  init(): Promise<void>
  currentOsUsername: string | null
  prototypeName: string
}

type Listener<Args extends unknown[]> = (event: object, ...args: Args) => void

/** Channels outside the lists are dropped without a word. */
export interface GuardedMessages {
  send<Channel extends keyof PageToMain>(channel: Channel, ...args: PageToMain[Channel]): void
  on<Channel extends keyof MainToPage>(channel: Channel, listener: Listener<MainToPage[Channel]>, key?: string): void
  once<Channel extends keyof MainToPage>(channel: Channel, listener: Listener<MainToPage[Channel]>, key?: string): void
  removeListener<Channel extends keyof MainToPage>(
    channel: Channel,
    listener: Listener<MainToPage[Channel]>,
    key?: string,
  ): void
}

/** Paths by the rules of this machine, whatever manners the interface has. */
export interface HostPath {
  sep: string
  join(...parts: string[]): string
  dirname(path: string): string
  basename(path: string, suffix?: string): string
  extname(path: string): string
  parse(path: string): { root: string; dir: string; base: string; name: string; ext: string }
  relative(from: string, to: string): string
}

export interface SystemInformation {
  cpu(): Promise<{ brand: string; speed: number; processors: number; physicalCores: number }>
  mem(): Promise<{ total: number }>
  memLayout(): Promise<{ bank: string; size: number; type: string; clockSpeed: number }[]>
  graphics(): Promise<{
    controllers: { model: string }[]
    displays: { model: string; resolutionX: number; resolutionY: number; main: boolean }[]
  }>
  blockDevices(): Promise<
    {
      label: string
      size: number
      physical: string
      protocol: string
      model: string
      removable: boolean
      uuid: string
      type: string
      fsType: string
    }[]
  >
  system(): Promise<{ model: string; serial: string }>
  osInfo(): Promise<{ arch: string; release: string; build: string }>
}

interface FileOf<Content> {
  read(): Promise<Content>
  /** A file that could not be read is put aside before: gives the name that it has then. */
  write(content: Content): Promise<string | undefined>
}
