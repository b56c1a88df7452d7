import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { promisify } from 'node:util'
import { TITLE } from '../../../platform/runtime/scheme.ts'
import type { AppWindow, Bounds } from '../../../platform/runtime/types.ts'
import { START_ADDRESS } from '../../../platform/runtime/window.ts'
import { bridgeScript } from '../bridge/script.ts'
import { connectCloud } from '../cloud.ts'
import {
  ALLOW_APP_UPDATES,
  isDevMode,
  pageDirectory,
  prototypeName,
  rendererRuntimeEnvironment,
  version,
} from '../environment.ts'
import { answerQuestion, answerRequest, mainMessages, receiveMessage } from '../messages.ts'
import { markPageNotReady } from '../opening.ts'
import { askBeforeClosing } from '../quit.ts'
import { runtime } from '../runtime.ts'
import { readSetting, settingsFile } from '../settings.ts'
import { store } from '../store.ts'
import { areCrashesReported, crashDumpFolder, reportCrash } from '../support/crashReports.ts'
import { log } from '../support/log.ts'
import { getDidBackgroundUpdateGetApplied, initializeAutoUpdater } from '../updates/updates.ts'
import { getErrorPageHtml } from './errorPage.ts'
import { isFileDialogOpen } from './fileDialog.ts'
import { followScreen } from './screenColours.ts'
import { MINIMUM_SIZE, WindowStateManager } from './windowState.ts'

const startAddress = process.env.TESSARY_PAGE_ADDRESS || START_ADDRESS
const run = promisify(execFile)

/** The colours of the empty window for each theme. `index.html` contains them, too. */
const [light, dark] = ['#ffffff', '#1d1624']
const backgrounds = { system: { light, dark }, light: { light, dark: light }, dark: { light: dark, dark } }

/** Opens the window. The page's code waits until the engine's port is known. */
export async function createMainWindow(portSettled?: Promise<void>): Promise<void> {
  const savedBounds = readSetting('windowState.main')
  const window = await runtime.openWindow({
    title: TITLE,
    colours: backgrounds[readSetting('theme') ?? 'system'] ?? backgrounds.system,
    bounds: savedBounds ?? { x: 0, y: 0, width: 1800, height: 1000 },
    minimum: MINIMUM_SIZE,
    page: pageDirectory,
    userAgentPrefix: isDevMode ? 'com.orvelle.tessary.dev/1.0.0' : `com.orvelle.tessary/${version}`,
    bridge: async () => {
      await portSettled
      return bridgeScript(await describeMachine())
    },
    onMessage: receiveMessage,
    onRequest: answerRequest,
    onQuestion: answerQuestion,
    crashDumps: crashDumpFolder(),
  })
  store.setMainWindow(window)
  wireEvents(window)
  followScreen(window)
  await Promise.all([window.load(startAddress), place(window, savedBounds)])
}

/** Moves a new window, or one whose screen has gone, to its place while the page loads. */
async function place(window: AppWindow, savedBounds: Bounds | undefined): Promise<void> {
  const windowState = new WindowStateManager(await window.place.displays())
  const bounds = windowState.getWindowState()
  if (JSON.stringify(bounds) !== JSON.stringify(savedBounds)) await window.place.setBounds(bounds)
  windowState.track(window)
}

const CRASHES_APART = 20_000

function wireEvents(window: AppWindow): void {
  let lastCrash = Number.NEGATIVE_INFINITY
  window.on('closed', () => store.setMainWindow(undefined))
  window.on('focus', () => mainMessages.send('window-focused'))
  window.on('blur', () => mainMessages.send('window-blurred', { hasOwnDialog: isFileDialogOpen() }))
  window.on('developer-tools', open => mainMessages.send('devtools-toggled', open))
  window.on('loading', markPageNotReady)
  window.on('crashed', () => {
    markPageNotReady()
    log.error('The page has crashed')
    reportCrash('The page has crashed')
    const again = performance.now() - lastCrash < CRASHES_APART
    lastCrash = performance.now()
    if (again) window.emit('failed', 'crashed', 'The page crashes again and again', startAddress)
    else void window.load(startAddress)
  })
  window.on('failed', (errorCode, errorDescription, validatedURL) => {
    const details = [
      `Error code: ${errorCode}`,
      `Description: ${errorDescription}`,
      `URL: ${validatedURL}`,
      `App version: ${version}`,
      `Platform: ${process.platform}`,
      `Runtime version: ${process.version}`,
    ].join('\n')
    const extra = { errorCode, errorDescription, validatedURL }
    log.error('Failed to load app content', extra)
    reportCrash('Failed to load app content', extra)
    const page = getErrorPageHtml(details, startAddress)
    void window.load(`data:text/html;charset=utf-8,${encodeURIComponent(page)}`)
  })
  window.on('loaded', () => void afterLoad(window))
  askBeforeClosing(window)
}

let updaterIsInitialised = false

async function afterLoad(window: AppWindow): Promise<void> {
  const updatedInBackground = getDidBackgroundUpdateGetApplied()
  const settings = await readFile(settingsFile(), 'utf8').catch(() => '')
  log.info('Page loaded', { settings, updatedInBackground })
  if (updatedInBackground) await window.place.setState('minimized') // keeps the window from taking the focus
  if (!ALLOW_APP_UPDATES || updaterIsInitialised) return
  updaterIsInitialised = true
  log.info('Initializing auto updater')
  await initializeAutoUpdater()
}

async function describeMachine() {
  const [cloud, computerName, currentOsUsername] = await Promise.all([
    connectCloud(),
    run('scutil', ['--get', 'LocalHostName']).then(
      ({ stdout }) => stdout.trim(),
      () => 'My Computer',
    ),
    run('whoami').then(
      ({ stdout }) => stdout.trim(),
      () => null,
    ),
  ])
  return {
    environment: { ...rendererRuntimeEnvironment, ...cloud, areCrashesReported, hasTitleBar: runtime.hasTitleBar },
    windowsPaths: process.platform === 'win32',
    computerName,
    currentOsUsername,
    prototypeName,
  }
}
