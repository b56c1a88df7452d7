import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { type Browser, chromium, type Page } from 'playwright-core'
import { signInLink } from '../../platform/cloud/contract.ts'
import { startCloud } from '../../platform/cloud/start.ts'
import { signUpForLink } from '../../platform/cloud/testing.ts'
import { TookTooLong, within } from '../../platform/runtime/within.ts'
import { isAppRoute, routes } from '../../src/core/routes.ts'
import type { AppStore } from '../../src/core/store.ts'
import { findFreePort } from '../freePort.ts'

const quorrinSecret = 'known-to-the-test'
const builtProgram = fileURLToPath(new URL('../../src/shell/start.ts', import.meta.url))

export interface App extends AsyncDisposable {
  /** The page of the running application. */
  page: Page
  /** For another client: that of `page` does not get over a crash. */
  debug: string
  /** Address of the engine, the secret included, and of the cloud if one runs. */
  engine: string
  cloud: string | null
  /** Everything that the run keeps. */
  data: string
  /** The main process. */
  process: ChildProcess
  /** What the application would have opened or driven outside itself. */
  recorded(): Promise<{ program: string; args: string[] }[]>
  /** Its processes that are alive, the main process included. */
  processes(): Promise<{ id: number; command: string }[]>
  /** Fulfilled when no process of it is left. */
  gone(): Promise<void>
  /** Ends it, whatever state it is in, and removes its data. */
  end(): Promise<void>
}

export interface AppOptions {
  folder?: string
  args?: string[]
  env?: Record<string, string>
  /** Of an earlier run, to start again with what it kept; it stays when the application ends. */
  data?: string
  /** The start file of another copy of the application. */
  program?: string
  /** Nobody is signed in. */
  signedOut?: boolean
  /** Is taught first, as everybody is at the first start. */
  isNewcomer?: boolean
  /** Asks about near-duplicates when a shoot has been looked through, as it does at the first ones. */
  offersStacks?: boolean
}

/**
 * Starts the built application, signed in, and waits until its first screen can be used. Write `await using app = await
 * startApp()` and it ends with the test, however that goes.
 */
export async function startApp(options: AppOptions = {}): Promise<App> {
  const data = options.data ?? (await mkdtemp(path.join(os.tmpdir(), 'tessary-e2e-')))
  const record = path.join(data, 'recorded.jsonl')
  const child = await launch(data, await withAccount(data, options))
  const processes = () => processesOf(data, child.pid)
  const left = 'Processes of the application are left'
  const gone = () => until(async () => !(await processes()).length, left)
  let browser: Browser | undefined
  const end = async () => {
    await until(async () => {
      const found = await processes()
      for (const { id } of found) kill(id) // and once more those that they were just starting
      return !found.length
    }, left)
    await browser?.close().catch(() => {})
    if (!options.data) await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
  try {
    const ready = await readReadyLine(child)
    browser = await chromium.connectOverCDP(ready.debug)
    const page = browser.contexts()[0]!.pages()[0]!
    page.setDefaultTimeout(60_000) // a machine that does other things takes its time
    page.on('dialog', () => {}) // else Playwright agrees to every close in the application's place
    const isUsable = (route: string) =>
      (isAppRoute(route) && route !== routes.importing) || (!!options.isNewcomer && route.startsWith('/onboarding'))
    if (!options.signedOut) await until(async () => isUsable(await routeOf(page)), 'The first screen does not come')
    if (!options.signedOut && !options.offersStacks) await page.evaluate(rememberStacking)
    const recorded = async () => {
      const text = await readFile(record, 'utf8').catch(() => '')
      return text
        .split('\n')
        .filter(Boolean)
        .map(line => JSON.parse(line))
    }
    const { cloud, debug } = ready
    const engine = `${ready.engine}/${quorrinSecret}`
    return {
      page,
      debug,
      engine,
      cloud,
      data,
      process: child,
      recorded,
      processes,
      gone,
      end,
      [Symbol.asyncDispose]: end,
    }
  } catch (error) {
    await end()
    throw error
  }
}

/** A question that comes when the engine has done its work would take the keys of most tests. */
function rememberStacking(): void {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  store.dispatch({ type: 'preferences/setDuplicateStackPreferenceRemembered', payload: true })
}

/** Where the window is. */
export const routeOf = (page: Page): Promise<string> =>
  page.evaluate(() => (globalThis as unknown as { dt: { store: AppStore } }).dt.store.getState().surroundings.route)

/**
 * New data gets an account, and the usual flags if it has none, save for the lessons of a newcomer; the link of its
 * sign-in page comes with the start, as a browser would open it.
 */
async function withAccount(data: string, options: AppOptions): Promise<AppOptions> {
  const folder = path.join(data, 'cloud')
  if (existsSync(path.join(folder, 'cloud.db'))) return options
  const { files, link } = await (account ??= makeAccount())
  await mkdir(folder, { recursive: true })
  const flags = 'feature-flags.json'
  for (const [name, content] of files) {
    const isWanted = name === flags || !options.signedOut
    if (!isWanted || existsSync(path.join(folder, name))) continue
    const isTaught = !!options.isNewcomer
    const lessons = { longOnboarding: isTaught, onboardingChecklist: isTaught }
    const own = name === flags ? JSON.stringify({ ...JSON.parse(String(content)), ...lessons }) : content
    await writeFile(path.join(folder, name), own, { mode: 0o600 })
  }
  return options.signedOut ? options : { ...options, args: [...(options.args ?? []), link] }
}

let account: ReturnType<typeof makeAccount> | undefined
async function makeAccount() {
  const dataFolder = await mkdtemp(path.join(os.tmpdir(), 'tessary-account-'))
  const cloud = await startCloud({ dataFolder, version: '1.0.0' })
  const token = await signUpForLink(cloud.address, { email: 'test@example.com', password: 'sheep over hedges' })
  await cloud.end()
  // Whoever tries it starts it; else each application would search the disks of the machine that runs the tests.
  const flags = path.join(dataFolder, 'feature-flags.json')
  const usual = JSON.parse(await readFile(flags, 'utf8'))
  await writeFile(flags, JSON.stringify({ ...usual, disableCatalogDiscoveryOnStartup: true }))
  const names = await readdir(dataFolder)
  const files = await Promise.all(names.map(async name => [name, await readFile(path.join(dataFolder, name))] as const))
  await rm(dataFolder, { recursive: true })
  return { files, link: signInLink('orvelletessary', token) }
}

/** Only starts the main process, for tests of the start itself. */
export async function launch(data: string, options: AppOptions = {}): Promise<ChildProcess> {
  const { folder, args = [], env, program = builtProgram } = options
  return spawn(process.execPath, [program, ...(folder ? [folder] : []), ...args], {
    detached: true, // a session of its own, by which its processes are known
    stdio: ['ignore', 'pipe', 'pipe'],
    env: {
      ...process.env,
      APP_DATA_PATH: data,
      QUORRIN_PORT: String(await findFreePort()),
      QUORRIN_SECRET: quorrinSecret,
      QUORRIN_THREADS: '2', // each loads the models anew, which takes longer than the few photographs of a test
      NODE_COMPILE_CACHE: fileURLToPath(new URL('../../.cache/node', import.meta.url)),
      TESSARY_HEADLESS: '1',
      TESSARY_OWNER: String(process.pid),
      ALLOW_APP_UPDATES: 'false', // their messages would lie over what is tested
      TESSARY_DEBUG_PORT: '0',
      TESSARY_RECORD: path.join(data, 'recorded.jsonl'),
      ...env,
    },
  })
}

/** Waits for a state. */
export async function until(state: () => unknown, message = 'The awaited state did not come'): Promise<void> {
  const late = new Error(message) // names the line that waits
  let isOver = false
  const look = async () => {
    while (!isOver && !(await state())) await sleep(20)
  }
  try {
    await within(60_000, look(), message)
  } catch (error) {
    throw error instanceof TookTooLong ? late : error
  } finally {
    isOver = true
  }
}

/**
 * For keys that only peek while they are held: `press` holds one down until the page, which may be busy, has answered
 * it.
 */
export async function tap({ keyboard }: Page, key: string): Promise<void> {
  await Promise.all([keyboard.down(key), keyboard.up(key)])
}

/** As the photographer does. The window may stay, and ask something. */
export const closeWindow = (page: Page): Promise<void> => lastAct(page.evaluate(() => window.close()))

/** For what ends the application: the browser may be gone before it has answered. */
export async function lastAct(act: Promise<unknown>): Promise<void> {
  await act.catch(error => {
    if (!/has been closed|Target crashed|Target closed/.test(error.message)) throw error
  })
}

interface Ready {
  debug: string
  engine: string
  cloud: string | null
}

async function readReadyLine(child: ChildProcess): Promise<Ready> {
  const heard: string[] = []
  child.stderr!.on('data', chunk => heard.push(String(chunk)))
  const ready = new Promise<Ready>((resolve, reject) => {
    createInterface(child.stdout!).on('line', line => line.includes('"ready"') && resolve(JSON.parse(line)))
    child.once('exit', code => reject(new Error(`Ended with ${code} before it was ready`)))
  })
  try {
    // a page that does not load for a while on a busy machine is begun anew, and then has to load again
    return await within(120_000, ready, 'Not ready after two minutes')
  } catch (error) {
    throw new Error(`${error}\n${heard.join('')}`)
  }
}

/** The processes of an application, by its data folder or the session of its main process; also after a restart. */
export async function processesOf(data: string, session?: number): Promise<{ id: number; command: string }[]> {
  return readdirSync('/proc')
    .filter(name => /^\d+$/.test(name))
    .flatMap(id => {
      const stat = readProcess(id, 'stat')
      const [state, , , sessionId] = stat.slice(stat.lastIndexOf(')') + 2).split(' ')
      if (!state || state === 'Z') return []
      const command = readProcess(id, 'cmdline')
      const isOurs =
        Number(sessionId) === session ||
        command.includes(data) ||
        readProcess(id, 'environ').includes(`APP_DATA_PATH=${data}\0`)
      return isOurs ? [{ id: Number(id), command: command.replaceAll('\0', ' ') }] : []
    })
}

/** At once: in the background, hundreds of such small files would take ten times as long. */
function readProcess(id: string, name: string): string {
  try {
    return readFileSync(`/proc/${id}/${name}`, 'utf8')
  } catch {
    return '' // gone meanwhile
  }
}

function kill(id: number): void {
  try {
    process.kill(id, 'SIGKILL')
  } catch {} // gone meanwhile
}
