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
const sources = fileURLToPath(new URL('../..', import.meta.url))
const builtProgram = path.join(sources, 'src/shell/start.ts')

export interface App extends AsyncDisposable {
  /** The page of the running application. */
  page: Page
  /** The browser's debugging address, for a new connection after the page has crashed. */
  debug: string
  /** The engine's address with its secret. */
  engine: string
  cloud: string | null
  /** The folder with all data of the application. */
  data: string
  /** The main process. */
  process: ChildProcess
  /** Returns the programs that the application would have started. */
  recorded(): Promise<{ program: string; args: string[] }[]>
  /** Returns the running processes of the application, with the main process. */
  processes(): Promise<{ id: number; command: string }[]>
  /** Waits until no process of the application is left. */
  gone(): Promise<void>
  /** Kills the application and deletes its data, unless the test has given the folder. */
  end(): Promise<void>
}

export interface AppOptions {
  folder?: string
  args?: string[]
  env?: Record<string, string>
  /** A data folder, for example that of an earlier run. It is not deleted at the end. */
  data?: string
  /** The start file of another copy of the application. */
  program?: string
  /** Whether nobody is signed in. */
  signedOut?: boolean
  /** Whether the lessons for new users are shown first. */
  isNewcomer?: boolean
  /** Whether the application asks about near-duplicates at the end of a shoot, as it does for new users. */
  offersStacks?: boolean
}

/**
 * Starts the built application, signed in, and waits until its first screen can be used.
 *
 * With `await using app = await startApp()`, it ends with the test, even if the test fails.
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
      for (const { id } of found) kill(id) // repeated, because they may just be starting others
      return !found.length
    }, left)
    await browser?.close().catch(() => {})
    if (!options.data) await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
  try {
    const ready = await readReadyLine(child)
    browser = await chromium.connectOverCDP(ready.debug)
    const page = browser.contexts()[0]!.pages()[0]!
    page.setDefaultTimeout(60_000) // a busy machine is slow
    page.on('dialog', () => {}) // otherwise, Playwright would confirm every close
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

/**
 * Prevents the question about near-duplicates, or closes it. It would appear during most tests and receive their keys.
 */
function rememberStacking(): void {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  store.dispatch({ type: 'preferences/setDuplicateStackPreferenceRemembered', payload: true })
  if (store.getState().modals.activeModal?.type === 'stack-duplicates') store.dispatch({ type: 'modal/hideModal' })
}

/** Returns the current route of the window. */
export const routeOf = (page: Page): Promise<string> =>
  page.evaluate(() => (globalThis as unknown as { dt: { store: AppStore } }).dt.store.getState().surroundings.route)

/**
 * Adds an account and feature flags to a new data folder. Returns the options with the link that signs in, which a
 * browser would open after the sign-in page.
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
  // Otherwise, each application would search the disks of this machine for catalogs.
  const flags = path.join(dataFolder, 'feature-flags.json')
  const usual = JSON.parse(await readFile(flags, 'utf8'))
  await writeFile(flags, JSON.stringify({ ...usual, disableCatalogDiscoveryOnStartup: true }))
  const names = await readdir(dataFolder)
  const files = await Promise.all(names.map(async name => [name, await readFile(path.join(dataFolder, name))] as const))
  await rm(dataFolder, { recursive: true })
  return { files, link: signInLink('orvelletessary', token) }
}

/** Starts the main process without waiting for anything. */
export async function launch(data: string, options: AppOptions = {}): Promise<ChildProcess> {
  const { folder, args = [], env, program = builtProgram } = options
  return spawn(process.execPath, [program, ...(folder ? [folder] : []), ...args], {
    detached: true, // creates a session, which `processesOf` looks for
    stdio: ['ignore', 'pipe', 'pipe'],
    env: {
      ...process.env,
      APP_DATA_PATH: data,
      QUORRIN_PORT: String(await findFreePort()),
      QUORRIN_SECRET: quorrinSecret,
      QUORRIN_THREADS: '2', // each loads the models, which takes longer than analysing a test's few photographs
      NODE_COMPILE_CACHE: fileURLToPath(new URL('../../.cache/node', import.meta.url)),
      TESSARY_HEADLESS: '1',
      TESSARY_OWNER: String(process.pid),
      ALLOW_APP_UPDATES: 'false', // messages about updates would cover what is tested
      TESSARY_DEBUG_PORT: '0',
      TESSARY_RECORD: path.join(data, 'recorded.jsonl'),
      ...env,
    },
  })
}

/** Waits until `state` returns something true. */
export async function until(state: () => unknown, message = 'The awaited state did not come'): Promise<void> {
  const late = new Error(message) // created here, so that it names the line that waits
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
 * Presses a key only briefly. `press` would hold it until the page has answered, and some keys do something else when
 * they are held.
 */
export async function tap({ keyboard }: Page, key: string): Promise<void> {
  await Promise.all([keyboard.down(key), keyboard.up(key)])
}

/** Closes the window as the photographer does. It may stay open and ask something. */
export const closeWindow = (page: Page): Promise<void> => lastAct(page.evaluate(() => window.close()))

/** Waits for something that may end the application. The browser may be gone before it has answered. */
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
    // On a busy machine, the application may give up a slow page and load another one.
    return await within(120_000, ready, 'Not ready after two minutes')
  } catch (error) {
    throw new Error(`${error}\n${heard.join('')}`)
  }
}

/**
 * Returns the processes with this data folder or session. The folder also finds them after a restart. The environments of
 * other programs are not read, because they may contain secrets.
 */
export async function processesOf(data: string, session?: number): Promise<{ id: number; command: string }[]> {
  return readdirSync('/proc')
    .filter(name => /^\d+$/.test(name))
    .flatMap(id => {
      const stat = readProcess(id, 'stat')
      const [state, , , sessionId] = stat.slice(stat.lastIndexOf(')') + 2).split(' ')
      if (!state || state === 'Z') return []
      const command = readProcess(id, 'cmdline')
      const mayBeOurs = command.includes(sources) || /Orvelle Tessary|chrom|msedge/.test(command)
      const isOurs =
        Number(sessionId) === session ||
        command.includes(data) ||
        (mayBeOurs && readProcess(id, 'environ').includes(`APP_DATA_PATH=${data}\0`))
      return isOurs ? [{ id: Number(id), command: command.replaceAll('\0', ' ') }] : []
    })
}

/** Reads synchronously, because that is ten times as fast for hundreds of small files. */
function readProcess(id: string, name: string): string {
  try {
    return readFileSync(`/proc/${id}/${name}`, 'utf8')
  } catch {
    return '' // the process has ended
  }
}

function kill(id: number): void {
  try {
    process.kill(id, 'SIGKILL')
  } catch {} // the process has ended
}
