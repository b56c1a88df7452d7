import type { PageLink } from '../../../platform/runtime/types.ts'
import type { GuardedMessages, TessaryApi } from '../api.ts'
import type { Call, MenuItem, PageToMain, Questions, Requests, Result } from '../channels.ts'
import type { RendererEnvironment } from '../environment.ts'

/** What the main process already knows when the page loads. */
export interface BridgeSetting {
  environment: RendererEnvironment
  windowsPaths: boolean
  computerName: string
  currentOsUsername: string | null
  prototypeName: string
  /** The channels that the page may send on or listen to. */
  pageToMain: string[]
  mainToPage: string[]
}

/**
 * Creates `tessaryApi` before any code of the page runs. The function is sent to the page as text, so it may use
 * nothing but its arguments.
 */
export function installBridge(
  link: PageLink,
  setting: BridgeSetting,
  hostPath: typeof import('./path.ts').hostPath,
  findMenuItem: typeof import('./menuKeys.ts').findMenuItem,
): void {
  const invoke = <Name extends keyof Requests>(name: Name, ...args: Parameters<Call<Requests[Name]>>) =>
    link.invoke(name, ...args) as Promise<ReturnType<Call<Requests[Name]>>>
  const ask = <Name extends keyof Questions>(name: Name, ...args: Parameters<Call<Questions[Name]>>) =>
    link.ask(name, ...args) as ReturnType<Call<Questions[Name]>>
  const isMac = setting.environment.isMac
  let menu: MenuItem[] = []
  let version: string | undefined
  let flags: Record<string, unknown> = {}
  let firstRun: boolean | undefined

  const api: TessaryApi = {
    app: {
      getPath: name => invoke('app.getPath', name),
      get version() {
        return version
      },
      openOrvelle: () => invoke('app.openOrvelle'),
    },
    computerName: setting.computerName,
    dialog: { showOpenDialog: options => invoke('dialog.showOpenDialog', options) },
    environment: {
      ...setting.environment,
      isArm64: () => setting.environment.isArm64,
      runId: crypto.randomUUID(),
    },
    fileHelper: {
      isDirectory: path => ask('is-directory', path),
      getInstalledPhotoApps: () => invoke('installed-photo-apps').catch((error): Result<never[], []> => [error, []]),
      getFilePath: file => link.pathOf(file),
      path: hostPath(setting.windowsPaths),
    },
    getImageRotation: address => invoke('get-image-rotation', address),
    getInstallId: () => invoke('get-install-id'),
    messages: guardedMessages(),
    keyboardPreferences: {
      read: () => invoke('keyboard-preferences-read'),
      write: preferences => invoke('keyboard-preferences-write', preferences),
    },
    featureFlags: {
      hasFlag: name => (Object.hasOwn(flags, name) ? flags[name] : false),
      read: () => invoke('feature-flags-read'),
      write: content => invoke('feature-flags-write', content),
    },
    log: {
      info: (...data) => link.send('log', 'info', ...data),
      warn: (...data) => link.send('log', 'warn', ...data),
      error: (...data) => link.send('log', 'error', ...data),
    },
    runManager: {
      isFirstRunForVersion: async asked => (await invoke('run-information-read'))[asked] !== true,
      notifyVersionHasRun: ran => invoke('run-information-add', ran),
      isFirstRun: () => {
        if (firstRun === undefined)
          throw new Error('Accessed tessaryApi.runManager.firstRun before it was initialised.')
        return firstRun
      },
      initRunManager: async () => {
        firstRun = !(await invoke('run-information-exists'))
      },
    },
    systemInfoHelper: {
      systemInfo: new Proxy({} as TessaryApi['systemInfoHelper']['systemInfo'], {
        get: (_, name) => () => invoke('system-info', String(name)),
      }),
      is25thPercentileMachine: () => invoke('is-low-end-machine'),
    },
    util: {
      openSystemPreferences: (pane, anchor) => invoke('util.openSystemPreferences', pane, anchor),
      setZoomFactor: factor => invoke('util.zoomFactor', factor),
      setZoomLevel: level => invoke('util.zoomLevel', level),
    },
    fileSystem: {
      getFileModifiedTime: path => invoke('get-file-modified-time', path),
      getFilesFromPath: folder => invoke('get-files-from-path', folder),
      getFilesAmong: paths => invoke('files-among', [...paths]),
      checkPathExists: path => invoke('check-path', path),
      sumFileSizes: paths => invoke('sum-file-sizes', paths),
      deleteXmpFiles: folder => invoke('delete-xmp-files', folder),
      transferFiles: async (transfers, operation, { onProgress, subscribeToAbort, ...options }) => {
        const updateChannel = `transfer-files-progress-${crypto.randomUUID()}`
        const listener = (_: object, progress: unknown) => onProgress?.(progress as { count: number })
        link.on(updateChannel, listener)
        subscribeToAbort(() => link.send(updateChannel))
        try {
          return await invoke('transfer-files', transfers, operation, { ...options, updateChannel })
        } finally {
          link.off(updateChannel, listener)
        }
      },
    },
    shipHelper: {
      shipToLightroomClassic: async ({ progressCallback, signal, ...given }) => {
        const updateChannel = `ship-progress-${crypto.randomUUID()}`
        const report = (_: object, ...progress: unknown[]) =>
          progressCallback(...(progress as Parameters<typeof progressCallback>))
        const cancel = () => link.send(updateChannel)
        link.on(updateChannel, report)
        signal.addEventListener('abort', cancel)
        try {
          await invoke('ship-to-lightroom-classic', given, updateChannel)
        } finally {
          link.off(updateChannel, report)
          signal.removeEventListener('abort', cancel)
        }
      },
      shipToLightroomCC: given => invoke('ship-to-lightroom-cc', given),
      openWithApplication: given => invoke('open-with-application', given),
      shipImagesToCaptureOne: (files, appPath) => invoke('ship-to-capture-one', files, appPath),
      createLightroomClassicCatalog: (catalog, wanted) => invoke('create-lightroom-catalog', catalog, wanted),
      hasSampleCatalog: wanted => invoke('has-sample-catalog', wanted),
      getOpenLightroomCatalog: pid => invoke('get-open-lightroom-catalog', pid),
      listLightroomCatalogs: () => invoke('list-lightroom-catalogs'),
    },
    secrets: {
      protect: text => invoke('protect-text', text),
      unprotect: text => invoke('unprotect-text', text),
    },
    init: async () => {
      const [known, stored] = await Promise.all([
        invoke('app.getVersion'),
        invoke('feature-flags-read'),
        api.runManager.initRunManager(),
      ])
      version = known
      flags = stored
    },
    currentOsUsername: setting.currentOsUsername,
    prototypeName: setting.prototypeName,
  }
  Object.defineProperty(globalThis, 'tessaryApi', { value: api, enumerable: true })
  runMenuKeys()

  function guardedMessages(): GuardedMessages {
    type Listener = Parameters<PageLink['on']>[1]
    const keyed = new Map<string, Listener>()
    const onceWrappers = new WeakMap<Listener, Listener>() // the wrappers that `once` subscribed in place of the listeners
    const maySend = new Set(setting.pageToMain)
    const mayHear = new Set(setting.mainToPage)
    const forget = (channel: string, listener: Listener | undefined) => {
      if (!listener) return
      link.off(channel, listener)
      const once = onceWrappers.get(listener)
      if (once) link.off(channel, once)
    }
    const messages = {
      send(channel: string, ...args: unknown[]) {
        if (!maySend.has(channel)) return
        if (channel === 'update-system-menu-state') menu = args[0] as MenuItem[]
        else link.send(channel, ...args)
      },
      on(channel: string, listener: Listener, key?: string) {
        if (!mayHear.has(channel)) return
        link.on(channel, listener)
        if (key) keyed.set(key, listener)
      },
      once(channel: string, listener: Listener, key?: string) {
        if (!mayHear.has(channel)) return
        const once: Listener = (...received) => {
          link.off(channel, once)
          listener(...received)
        }
        onceWrappers.set(listener, once)
        link.on(channel, once)
        if (key) keyed.set(key, listener)
      },
      removeListener(channel: string, listener: Listener, key?: string) {
        if (!mayHear.has(channel)) return
        forget(channel, listener)
        if (!key) return
        forget(channel, keyed.get(key))
        keyed.delete(key)
      },
    }
    return messages as unknown as GuardedMessages
  }

  /** Runs the menu's shortcuts, but only for keys that the page did not use, as a system menu would. */
  function runMenuKeys() {
    link.onUnusedKey(event => {
      const item = findMenuItem(menu, event, isMac)
      if (!item?.action) return
      event.preventDefault()
      const more = { payload: item.payload, accelerator: item.accelerator, triggeredByAccelerator: true }
      const message: PageToMain['html-system-menu-item-clicked'] = [item.action, more]
      link.send('html-system-menu-item-clicked', ...message)
    })
  }
}
