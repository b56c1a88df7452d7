import { spawn } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import os from 'node:os'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { findBrowser, placeProfile } from './browser.ts'
import { askForFiles, showMessage } from './dialogs.ts'
import { downloadFolder, mustHideAddress, withoutSecrets, writeLeadingPage } from './hiddenAddress.ts'
import { linuxLanguage, readMacLanguage } from './language.ts'
import { takeLock } from './lock.ts'
import { openBrowserWindow } from './openWindow.ts'
import {
  type Command,
  openCommand,
  openInOwnBrowserCommand,
  openOnMacCommand,
  openPageCommand,
  revealCommand,
  startProgram,
  usualBrowserOfMac,
} from './programs.ts'
import { registerScheme } from './scheme.ts'
import type { AppWindow, PathName, Runtime, RuntimeEvents, WindowOptions } from './types.ts'

interface RuntimeSetting {
  /** The name of the application's folder in the system's folder for application data. */
  name: string
  /** Replaces that folder. */
  userData: string | undefined
  /** The links and files that the program should open. */
  args: string[]
}

/** The program does not wait longer than this for unfinished work. */
const LONGEST_END_MS = 2500
/** Before that, the page has this long to save its own work. */
const LONGEST_SAVING_MS = 5000

export function createRuntime(setting: RuntimeSetting): Runtime {
  return new BrowserRuntime(setting)
}

/** Implements the desktop with a browser in application mode and the system's own programs. */
class BrowserRuntime extends EventEmitter<RuntimeEvents> implements Runtime {
  readonly hasTitleBar = true
  #setting: RuntimeSetting
  #window: AppWindow | undefined
  #relaunch = false
  #ending = false
  #toldToEnd = false
  /** Until then, the window may be about to close. */
  #mayCloseUntil = 0

  constructor(setting: RuntimeSetting) {
    super()
    this.#setting = setting
  }

  get locale(): string {
    if (process.platform === 'darwin') return readMacLanguage() // programs started from the desktop have no LANG
    if (process.platform === 'linux') return linuxLanguage(process.env)
    return Intl.DateTimeFormat().resolvedOptions().locale
  }

  async lock(): Promise<boolean> {
    const open = (others: string[]) => {
      if (this.#ending || performance.now() < this.#mayCloseUntil) return false
      return this.emit('second-instance', others)
    }
    if (!(await takeLock(this.path('userData'), this.#setting.args, open))) return false
    process.on('exit', code => {
      this.emit('quit', code)
      if (this.#relaunch) startAgain()
    })
    for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(signal, () => this.#endUnasked())
    endWith(Number(process.env.TESSARY_OWNER), () => this.#end())
    return true
  }

  path(name: PathName): string {
    const home = os.homedir()
    const appData = {
      darwin: path.join(home, 'Library', 'Application Support'),
      win32: process.env.APPDATA || path.join(home, 'AppData', 'Roaming'),
      linux: process.env.XDG_CONFIG_HOME || path.join(home, '.config'),
    }[process.platform as 'linux']
    const { name: application, userData = path.join(appData, application) } = this.#setting
    const logs = process.platform === 'darwin' ? path.join(home, 'Library', 'Logs', application) : undefined
    const places: Record<PathName, string> = {
      home,
      appData,
      userData,
      logs: this.#setting.userData || !logs ? path.join(userData, 'logs') : logs,
      temp: os.tmpdir(),
      desktop: path.join(home, 'Desktop'),
      documents: path.join(home, 'Documents'),
      downloads: path.join(home, 'Downloads'),
      pictures: path.join(home, 'Pictures'),
    }
    if (!Object.hasOwn(places, name)) throw new Error(`There is no folder called ${name}`)
    return places[name]
  }

  async openWindow(options: WindowOptions): Promise<AppWindow> {
    const program = findBrowser()
    if (!program)
      throw new Error('Orvelle Tessary needs Chrome, Edge or Chromium. Install one of them, then start again.')
    const window = await openBrowserWindow(
      {
        program,
        profile: await placeProfile(program, path.join(this.path('userData'), 'page')),
        headless: process.env.TESSARY_HEADLESS === '1',
        debugPort: process.env.TESSARY_DEBUG_PORT,
        locale: this.locale,
        openExternal: address => this.openExternal(address),
        handOn: address => start(openInOwnBrowserCommand(address, program)),
        onClosed: () => {
          this.#window = undefined
          this.#end()
        },
      },
      options,
    )
    window.on('close', () => {
      this.#mayCloseUntil = performance.now() + LONGEST_SAVING_MS
    })
    this.#window = window
    return window
  }

  quit(): void {
    this.emit('before-quit')
    if (this.#window) this.#window.emit('close')
    else this.#end()
  }

  exit(code = 0): never {
    this.#window?.destroy()
    process.exit(code)
  }

  relaunch(): void {
    this.#relaunch = true
  }

  showOpenDialog = askForFiles
  showMessage = showMessage

  openExternal(address: string): void {
    void this.#openExternal(address)
  }
  async #openExternal(address: string): Promise<void> {
    const isMac = process.platform === 'darwin'
    if (!isMac && !mustHideAddress(address)) return start(openCommand(address)) // opens it at once
    const [browser, usual] = isMac ? [findBrowser() ?? '', await usualBrowserOfMac()] : ['', '']
    const open = (plain: string) => start(isMac ? openOnMacCommand(plain, browser, usual) : openCommand(plain))
    if (!mustHideAddress(address)) return open(address)
    try {
      const folder = this.#setting.userData ?? (isMac ? this.path('userData') : await downloadFolder(this.path('home')))
      start(openPageCommand(await writeLeadingPage(address, folder), browser, usual))
    } catch (error) {
      console.warn('The page that signs in could not be written:', (error as NodeJS.ErrnoException).code)
      open(withoutSecrets(address))
    }
  }

  reveal(file: string): void {
    const place = path.resolve(file)
    // Some file managers on Linux cannot select a file.
    const otherwise: Command | undefined = process.platform === 'linux' ? ['xdg-open', path.dirname(place)] : undefined
    startProgram(revealCommand(place), otherwise)
  }

  registerScheme(scheme: string): Promise<void> {
    return registerScheme(scheme, [process.execPath, process.argv[1]!])
  }

  /** Ends the program after a signal. A terminal may send it more than once. */
  #endUnasked(): void {
    if (this.#toldToEnd) return
    this.#toldToEnd = true
    setTimeout(() => this.#end(), LONGEST_SAVING_MS)
    this.emit('told-to-end')
  }

  async #end(): Promise<void> {
    if (this.#ending) return
    this.#ending = true
    const work: (Promise<unknown> | undefined)[] = []
    this.emit('will-quit', more => work.push(more))
    if (this.#window) {
      work.push(once(this.#window, 'closed'))
      this.#window.destroy()
    }
    await Promise.race([Promise.allSettled(work), sleep(LONGEST_END_MS)])
    process.exit(0)
  }
}

const start = (command: Command | null): void => {
  if (command) startProgram(command)
}

/** Ends a run with the test or tool that it belongs to. */
function endWith(owner: number, end: () => void): void {
  if (!owner) return
  setInterval(() => {
    try {
      process.kill(owner, 0)
    } catch {
      end()
    }
  }, 1000).unref()
}

function startAgain(): void {
  const child = spawn(process.execPath, [process.argv[1]!], {
    detached: true,
    stdio: ['ignore', 'inherit', 'inherit'],
  })
  child.unref()
}
