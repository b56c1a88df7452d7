import { existsSync, readFileSync, realpathSync, statfsSync, statSync } from 'node:fs'
import { cp, mkdir, readlink, rename, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import type { Bounds } from './types.ts'

/** Returns the possible paths of installed browsers, the preferred one first. */
function browserPlaces(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): string[] {
  if (platform === 'darwin')
    return ['Google Chrome', 'Microsoft Edge', 'Chromium', 'Brave Browser'].flatMap(name =>
      ['/Applications', `${env.HOME}/Applications`].map(folder => `${folder}/${name}.app/Contents/MacOS/${name}`),
    )
  if (platform === 'win32') {
    const roots = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA].filter(root => root !== undefined)
    return ['Microsoft\\Edge\\Application\\msedge.exe', 'Google\\Chrome\\Application\\chrome.exe'].flatMap(file =>
      roots.map(root => path.win32.join(root, file)),
    )
  }
  const programs = ['/usr/lib/chromium/chromium'] // the command of that name starts more slowly
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']
  const folders = (env.PATH ?? '').split(':').filter(Boolean)
  return [...programs, ...names.flatMap(name => folders.map(folder => `${folder}/${name}`))]
}

/** Returns the installed browser. One in a snap is the last choice, because it cannot reach all folders. */
export function findBrowser(places = browserPlaces(process.platform, process.env)): string | undefined {
  return places.find(program => existsSync(program) && !isInSnap(program)) ?? places.find(existsSync)
}

/** Whether a program is a snap. On Ubuntu, the package of Chromium contains only a script that starts the snap. */
function isInSnap(program: string): boolean {
  if (process.platform !== 'linux') return false
  if (path.basename(realpathSync(program)) === 'snap') return true
  return statSync(program).size < 100_000 && readFileSync(program, 'utf8').includes('/snap/bin/')
}

/**
 * Returns the folder for the browser's profile. A snap may not write into hidden folders, so it gets one in its own. The
 * profile comes along when another kind of browser is installed, because it contains the sign-in.
 */
export async function placeProfile(program: string, usual: string): Promise<string> {
  const ofSnap = path.join(os.homedir(), 'snap/chromium/common', usual)
  const [profile, other] = isInSnap(program) ? [ofSnap, usual] : [usual, ofSnap]
  if (!existsSync(other)) return profile
  if (!existsSync(profile)) {
    await mkdir(path.dirname(profile), { recursive: true, mode: 0o700 })
    await rename(other, profile).catch(() => copyProfile(other, profile)) // the folders may be on two disks
  }
  await rm(other, { recursive: true, force: true })
  return profile
}

async function copyProfile(origin: string, profile: string): Promise<void> {
  const part = `${profile}.part`
  await rm(part, { recursive: true, force: true })
  await cp(origin, part, { recursive: true, verbatimSymlinks: true })
  await rename(part, profile)
}

/** The browser adapts colours to the screen's profile only with the graphics card. */
export const usesGraphicsCard = process.env.TESSARY_GRAPHICS_CARD === '1'

interface BrowserOptions {
  program: string
  profile: string
  colours: { light: string; dark: string }
  title: string
  bounds: Bounds
  headless: boolean
  debugPort: string | undefined
  locale: string
  crashDumps: boolean
}

/**
 * Returns the address of the page that the window shows until the application's page is there. The browser uses it as
 * the window's first title. So the page is empty, and its media type, which is invalid, is the title.
 */
const blankPage = (title: string) => `data:${title},`

/**
 * Returns the name by which desktops know the window. On Wayland, the browser makes it of the address of its first page,
 * whatever the flags say.
 */
export function windowClass(program: string, title: string): string {
  const kind = path.basename(program).startsWith('microsoft-edge') ? 'msedge' : 'chrome'
  return `${kind}-_${title.replaceAll(' ', '_')},-Default`
}

/** Returns a script that gives that page its title and colours. */
export function styleBlankPage({ title, colours }: Pick<BrowserOptions, 'title' | 'colours'>): string {
  const style = `color-scheme: light dark; background: light-dark(${colours.light}, ${colours.dark})`
  return `{
    const dress = () => {
      if (document.contentType !== 'text/plain') return
      document.title = ${JSON.stringify(title)}
      document.documentElement.style.cssText = ${JSON.stringify(style)}
    }
    if (document.head) dress()
    else addEventListener('DOMContentLoaded', dress)
  }`
}

export function browserFlags(options: BrowserOptions): string[] {
  const { program, profile, title, bounds, headless, debugPort, locale, crashDumps } = options
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    `--app=${blankPage(title)}`,
    `--class=${windowClass(program, title)}`,
    `--window-position=${bounds.x},${bounds.y}`,
    `--window-size=${bounds.width},${bounds.height}`,
    `--accept-lang=${locale}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-sync',
    '--disable-default-apps',
    '--disable-component-update',
    '--disable-background-networking',
    '--disable-extensions',
    '--disable-component-extensions-with-background-pages',
    '--disable-features=Translate,MediaRouter,OptimizationHints',
    '--password-store=basic',
    '--use-mock-keychain',
    '--hide-crash-restore-bubble',
    '--host-resolver-rules=MAP localhost 127.0.0.1', // another user could answer on the IPv6 address
    '--test-type', // hides the bar that warns about flags
    ...(usesGraphicsCard ? [] : ['--force-color-profile=srgb', '--disable-gpu']),
    // nothing waits for the screen's next frame, and the page limits endless animations itself
    '--disable-frame-rate-limit',
    '--enable-aggressive-domstorage-flushing', // otherwise, a crash could cost minutes of local storage
    '--js-flags=--max-old-space-size=8192',
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-backgrounding-occluded-windows',
    ...(hasLittleSharedMemory() ? ['--disable-dev-shm-usage'] : []),
    ...(headless ? ['--headless=new', `--screen-info={${process.env.TESSARY_SCREEN || '1920x1080'}}`] : []),
    ...(crashDumps ? ['--enable-crash-reporter-for-testing'] : []),
    ...(debugPort ? [`--remote-debugging-port=${debugPort}`] : []),
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ]
}

/** Whether shared memory is small, as in some containers. The browser would crash on large pictures. */
function hasLittleSharedMemory(): boolean {
  if (process.platform !== 'linux') return false
  try {
    const { bavail, bsize } = statfsSync('/dev/shm')
    return bavail * bsize < 4e9
  } catch {
    return true
  }
}

/** Keeps the browser from offering to save the sign-in's password and to translate the page. */
export async function writePreferences(profile: string): Promise<void> {
  const file = path.join(profile, 'Default', 'Preferences')
  if (existsSync(file)) return
  await mkdir(path.dirname(file), { recursive: true })
  const preferences = {
    credentials_enable_service: false,
    profile: { password_manager_enabled: false },
    translate: { enabled: false },
  }
  await writeFile(file, JSON.stringify(preferences))
}

/**
 * Removes the lock of a killed browser. The lock contains the machine's name, which laptops change with each network.
 * With another name, the next browser would believe that another machine uses the profile, and ask instead of starting.
 */
export async function freeProfile(profile: string): Promise<void> {
  const lock = path.join(profile, 'SingletonLock')
  const holder = await readlink(lock).catch(() => undefined)
  if (holder?.replace(/-\d+$/, '') !== os.hostname()) await rm(lock, { force: true })
}
