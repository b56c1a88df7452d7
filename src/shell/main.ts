import { connectCloud } from './cloud.ts'
import { QuorrinManager } from './engine/engine.ts'
import { settlePort } from './engine/port.ts'
import { isDebugBuild, isDevMode, moveQuorrinPort, protocol, quorrinPort, version } from './environment.ts'
import { registerIpcListeners } from './handlers.ts'
import { mainMessages } from './messages.ts'
import { initOpening } from './opening.ts'
import { closeDataFolders } from './paths.ts'
import { initQuitConfirmation } from './quit.ts'
import { ensureFreeSpace, initReserve, releaseReserve } from './reserve.ts'
import { runtime, startArguments } from './runtime.ts'
import { store } from './store.ts'
import { reportCrash, sendCrashDumps } from './support/crashReports.ts'
import { log } from './support/log.ts'
import { initSupportPack } from './support/supportPack.ts'
import { initPeriodicallyWritingSystemLoadInfoToLogs } from './support/systemLoad.ts'
import { checkInstallLocation } from './updates/installLocation.ts'
import { claimVersion } from './versions.ts'
import { createMainWindow } from './window/window.ts'

process.on('uncaughtException', error => {
  log.error('Uncaught failure', error)
  reportCrash(error.message, { stack: error.stack })
})
process.on('warning', warning => log.warn(warning.message))
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {}) // the terminal may have been closed
claimVersion()

const isOnly = await runtime
  .lock()
  .catch(error => {
    if (error.code !== 'ENOSPC') throw error
    releaseReserve() // this start is what the space is reserved for
    return runtime.lock()
  })
  .catch(cannotStart)
if (!isOnly) process.exit(0)
log.info(`Orvelle Tessary v${version}`)
if (process.stdout.isTTY) console.log('Orvelle Tessary is running, until this terminal is closed.')
try {
  closeDataFolders()
} catch (error) {
  log.warn('Other users may be able to read the data folder', error) // some network drives have no permissions
}
initOpening(startArguments)
initQuitConfirmation()
initSupportPack()
registerIpcListeners()
printWhenReady()
await checkInstallLocation().then(ensureFreeSpace).catch(cannotStart)
if (process.env.INSTANCE_COLOR) log.info('The icon is the browser’s: INSTANCE_COLOR has no effect')
// the browser takes longest, so it starts meanwhile
const opened = createMainWindow(isDebugBuild ? undefined : startEngine())
await opened.catch(cannotStart)
initPeriodicallyWritingSystemLoadInfoToLogs()
initReserve()
sendCrashDumps().catch(error => log.warn('Crash dumps could not be sent', error))
runtime.registerScheme(protocol).catch(error => log.warn('Links to the application could not be registered', error))

async function cannotStart(error: Error): Promise<never> {
  log.error('Orvelle Tessary cannot start', error)
  await runtime.showMessage({ message: 'Orvelle Tessary cannot start', detail: error.message, buttons: ['OK'] })
  return runtime.exit(1)
}

/** Resolves when the engine's port is known. */
async function startEngine(): Promise<void> {
  const engine = superviseEngine()
  await engine.killRogueQuorrin()
  const { port, socket } = await settlePort(quorrinPort)
  moveQuorrinPort(port)
  engine.socket = socket
  void engine.start()
}

function superviseEngine(): QuorrinManager {
  const tellPage = (retryCount: number) => mainMessages.send('quorrin-crashed', { retryCount })
  const manager = new QuorrinManager(
    retryCount => {
      tellPage(retryCount)
      mainMessages.on('engine-awaited', () => tellPage(retryCount))
    },
    error => {
      if (!isDevMode) reportCrash(error.message, { stack: error.stack })
    },
  )
  store.setQuorrinManager(manager)
  return manager
}

/**
 * Prints a line with "ready" when the first screen can be used, unless the output is a terminal. It tells tools and
 * tests the addresses to connect to.
 */
function printWhenReady(): void {
  let printed = false
  mainMessages.on('analytics-ready', async () => {
    if (printed) return
    printed = true
    if (process.stdout.isTTY) return
    const debug = (await store.getMainWindow()?.debugAddress()) ?? null
    const engine = `http://localhost:${quorrinPort}`
    const { webAccountSiteUrl: cloud } = await connectCloud()
    console.log(JSON.stringify({ ready: true, debug, engine, cloud, data: runtime.path('userData') }))
  })
}
