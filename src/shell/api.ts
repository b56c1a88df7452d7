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
    /** Undefined until `init` has resolved. */
    readonly version: string | undefined
    openOrvelle(): Promise<void>
  }
  computerName: string
  dialog: { showOpenDialog(options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }> }
  environment: PageEnvironment
  fileHelper: {
    /** Synchronous: the page stands still while it runs, so use it only for single paths. Throws for missing ones. */
    isDirectory(path: string): boolean
    getInstalledPhotoApps(): Promise<Result<InstalledPhotoApp[], []>>
    /** Returns the path of a dropped file. */
    getFilePath(file: File): string
    path: HostPath
  }
  /** Returns the EXIF orientation code of a picture that the engine has delivered. */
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
    /** Returns the paths that are existing files. */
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
  /** Starts editing programs. This works only on macOS, which is also the only system that reveals the open catalog. */
  shipHelper: {
    /** Resolves without an error when it is cancelled. */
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
    /** Whether a new catalog can be created for this version of Lightroom Classic. */
    hasSampleCatalog(version: string): Promise<boolean>
    getOpenLightroomCatalog(pid?: string | null): Promise<string | false>
    /** Returns the catalogs that the system's own search knows, the latest first. */
    listLightroomCatalogs(): Promise<string[]>
  }
  /** Encrypts secrets that are stored on disk. */
  secrets: { protect(text: string): Promise<string>; unprotect(text: string): Promise<string | undefined> }
  /** Await this before reading `version`, `hasFlag` and `isFirstRun`. */
  init(): Promise<void>
  currentOsUsername: string | null
  prototypeName: string
}

type Listener<Args extends unknown[]> = (event: object, ...args: Args) => void

/** Ignores channels that are not listed. */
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

/** Handles paths by the rules of this machine, even when the interface looks like another system's. */
export interface HostPath {
  sep: string
  join(...parts: string[]): string
  dirname(path: string): string
  basename(path: string, suffix?: string): string
  extname(path: string): string
  parse(path: string): { root: string; dir: string; base: string; name: string; ext: string }
  relative(from: string, to: string): string
}

interface SystemInformation {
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
  /** Puts a file aside first if it could not be read, and returns its new name. */
  write(content: Content): Promise<string | undefined>
}
