/*
 * Sends photographs to Lightroom Classic with the macOS open command, after bringing up the chosen
 * catalog if needed. The files are checked on the drive first, then one Launch object carries the
 * request through all later steps. When the catalog has to change, the order is fixed: open the
 * catalog, wait until the old process is gone, wait until a process is ready, and only then send
 * the files. Both waits poll the process status, and a step that fails reports its code and ends
 * the sequence without throwing.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { ShipHandoff, ShipProgressCode, ShipToLightroomClassic } from '../channels.ts'
import { execCommandOnFork, onDrive } from '../helpers/helpers.ts'
import { log } from '../support/log.ts'
import { getOpenLightroomCatalog, readLightroomProcessStatus } from './lightroomProcess.ts'

type Tell = (code: ShipProgressCode, handoff?: ShipHandoff) => void
interface Launch {
  appPath: string
  lrCatalogPath: string
  pathsToShip: string[]
  handoff: ShipHandoff
  tell: Tell
  isCancelled: () => boolean
}

/**
 * Opens photographs in the chosen catalog of Lightroom Classic. If another catalog is open, the program has to restart.
 * Progress is reported with codes. A cancelled call ends without one.
 */
export async function shipToLightroomClassic(
  given: ShipToLightroomClassic,
  tell: Tell,
  isCancelled: () => boolean,
): Promise<void> {
  const { appPath, files, shipAllImages, projectPath, lrCatalogPath, shipWithPlugin } = given
  log.info('Shipping to Lightroom Started:')
  log.info(' - Lightroom location ', appPath)
  if (shipAllImages) log.info(' - Shipping all images in ', projectPath)
  else log.info(' - Shipping the following files ', files)

  // The found files are needed even when the folder is sent, because their number is reported at
  // the end.
  const existing = await onDrive('filesAmong', files)
  const there = new Set(existing)
  const missing = files.filter(file => !there.has(file))
  // With the plugin, files are named one by one even if all images are wanted.
  const asFolder = shipAllImages && !shipWithPlugin
  if (missing.length)
    log.info(
      `The following files were not found in the source folder, ${asFolder ? 'LR may not detect them either' : 'not shipping them'}`,
      missing,
    )
  const handoff = { shipImageCount: existing.length }
  const pathsToShip = asFolder ? [projectPath] : existing
  await launch({ appPath, lrCatalogPath, pathsToShip, handoff, tell, isCancelled })
}

/**
 * Decides between sending at once and changing the catalog first. A status that cannot be read has
 * no pid and is treated here like a closed program.
 */
async function launch(given: Launch): Promise<void> {
  const { appPath, lrCatalogPath, tell } = given
  const { pid } = await readLightroomProcessStatus()
  const open = pid && (await getOpenLightroomCatalog(pid))
  log.info(pid ? `Lightroom is open - pid ${pid}` : 'Lightroom is closed')
  if (open) log.info('Lightroom is using catalog', open)
  // An open catalog that is unknown is false and equals no path, so a chosen catalog then takes
  // the longer way.
  if (!lrCatalogPath || lrCatalogPath === open) {
    log.info(
      lrCatalogPath
        ? 'Selected catalog path matches currently open catalog, proceeding to send files to lightroom'
        : 'Most recently used catalog selected, proceeding to send files to lightroom',
    )
    return await sendShipCommand(given)
  }
  const { error } = await openLightroom(appPath, { lrCatalogPath })
  if (error) return tell('bad-command-open-catalog')
  // Only a program that was running has to close. The wait has already reported its code, or was
  // cancelled, when it returns false.
  if (pid && !(await hasClosed(pid, given))) return
  if (await hasStarted(given)) await sendShipCommand(given)
}

const PASS_MS = 100
const MOST_ERRORS = 5
const MOST_UNRESPONSIVE = 25

/**
 * Waits until the process with this pid is gone. Errors and unresponsive checks are added up over
 * the whole wait and are not reset by a good check in between.
 */
async function hasClosed(pid: string, { tell, isCancelled }: Launch): Promise<boolean> {
  log.info('Waiting for Lightroom to shut down')
  const since = Date.now()
  const fail = (code: ShipProgressCode, line: string) => {
    log.info(line)
    tell(code)
    return false
  }
  let errors = 0
  let unresponsive = 0
  for (let pass = 1; ; pass++) {
    if (isCancelled()) {
      log.info('Cancelled while waiting for lightroom to shutdown')
      return false
    }
    const status = await readLightroomProcessStatus()
    // Another pid also counts as closed, since the new process may already be there. A failed
    // check has no pid either, so it must be excluded or it would pass for a shutdown.
    if (status.pid !== pid && !status.error) break
    if (status.error && ++errors > MOST_ERRORS)
      return fail('bad-command-lightroom-status', 'Unable to detect lightroom status')
    if (status.isUnresponsive && ++unresponsive > MOST_UNRESPONSIVE)
      return fail('unresponsive-shutdown', 'Lightroom became unresponsive while waiting for shutdown')
    // This is told once, after 24 pauses, which is at least 2.4 seconds. The wait itself goes on
    // until pass 101, after at least 10 seconds.
    if (pass === 25) {
      log.info(`Lightroom didn't shut down after ${secondsSince(since)} seconds. Notify and continue to wait.`)
      tell('awaiting-shutdown')
    }
    if (pass > 100)
      return fail(
        'failed-shutdown',
        `Lightroom didn't shut down after ${secondsSince(since)} seconds. Shipping failed.`,
      )
    await sleep(PASS_MS)
  }
  tell('completed-shutdown')
  return true
}

/** After these numbers of checks, the program is asked to start again. */
const JOGS = [10, 25, 50]
const SETTLING_MS = 2500

/**
 * Waits for a process that is idle. A failed check, no process and a busy process are all treated
 * as not started yet.
 */
async function hasStarted({ appPath, lrCatalogPath, tell, isCancelled }: Launch): Promise<boolean> {
  log.info('Waiting for Lightroom to start')
  const since = Date.now()
  let unresponsive = 0
  // Passes are counted at the end of the body, so an unresponsive check brings neither the next
  // jog nor the final limit closer.
  for (let pass = 1; ; ) {
    if (isCancelled()) {
      log.info('Cancelled while waiting for lightroom to start')
      return false
    }
    const { pid, isUnbusy, isUnresponsive } = await readLightroomProcessStatus()
    if (pid && isUnbusy) {
      log.info('Lightroom started...')
      // An idle state alone is not taken as ready: the files follow 2.5 seconds later.
      await sleep(SETTLING_MS)
      return true
    }
    if (pid && isUnresponsive) {
      if (++unresponsive <= MOST_UNRESPONSIVE) continue
      log.warn(`Lightroom became unresponsive while starting, after ${secondsSince(since)} seconds`)
      tell('unresponsive-start')
      return false
    }
    // Each number is met once, because the pass is raised before the next check.
    if (JOGS.includes(pass)) {
      log.info(`No Lightroom process after ${secondsSince(since)} seconds: launching it again with ${lrCatalogPath}`)
      tell('jogging-start')
      const { error } = await openLightroom(appPath, { lrCatalogPath })
      if (error) {
        tell('bad-command-open-catalog')
        return false
      }
    }
    if (pass === 70) {
      log.warn(`Lightroom process hasn't started after ${secondsSince(since)} seconds`)
      tell('awaiting-start')
    }
    // The comparison uses the number before it is raised, so passes 1 to 150 go on and pass 151
    // gives up.
    if (pass++ > 150) {
      log.warn(`Lightroom process failed to start after maximum wait: ${secondsSince(since)} seconds`)
      tell('failed-start')
      return false
    }
    await sleep(PASS_MS)
  }
}
const secondsSince = (start: number) => Math.round((Date.now() - start) / 1000)

async function sendShipCommand({ appPath, pathsToShip, tell, handoff }: Launch): Promise<void> {
  log.info('Proceeding to send files to lightroom')
  const { error } = await openLightroom(appPath, { pathsToShip })
  if (error) {
    log.error(`Editing Program error: ${error.message}`)
    return tell('bad-command-open-ship')
  }
  tell('ship-command-sent-successfully', handoff)
  log.info('Ship command sent to Lightroom Classic successfully.')
}

/**
 * Opens either a catalog or photographs. The error is returned and not thrown, because the callers
 * turn it into different codes for the catalog and for the files.
 */
async function openLightroom(
  appPath: string,
  { lrCatalogPath, pathsToShip = [] }: { lrCatalogPath?: string; pathsToShip?: string[] },
) {
  // Each path is an argument of its own, so spaces need no quoting. The joined text is only for
  // the log.
  const args = ['-a', appPath, ...(lrCatalogPath ? [lrCatalogPath] : []), ...pathsToShip]
  log.info('Opening LR with command: ', ['open', ...args].join(' '))
  const { error } = await execCommandOnFork('open', args)
  const kind = lrCatalogPath ? ' catalog' : ''
  if (error) log.error(`Open Lightroom${kind} command failed: ${error.message}`)
  else log.info(`Open Lightroom${kind} command succeeded`)
  return { error }
}
