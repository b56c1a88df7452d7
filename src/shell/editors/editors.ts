/*
 * Answers messages that hand photographs to Lightroom Classic, Lightroom CC, Capture One or
 * another chosen program, and messages about Lightroom catalogs. Lightroom Classic has its own
 * sequence of steps with progress and cancelling, and Capture One is driven by a separate worker
 * script. The others get their paths through the macOS open command, and an error of that command
 * is thrown, so that the handler fails with it.
 */
import path from 'node:path'
import { captureOneWorker, execCommandOnFork, onDrive, runUtility } from '../helpers/helpers.ts'
import { mainMessages, openCallChannel } from '../messages.ts'
import { log } from '../support/log.ts'
import { shipToLightroomClassic } from './lightroomClassic.ts'
import { getOpenLightroomCatalog } from './lightroomProcess.ts'
import { listLightroomCatalogs } from './listCatalogs.ts'
import { createLightroomClassicCatalog, hasSampleCatalog } from './sampleCatalogs.ts'

/** Starts editing programs with photographs. This is only for macOS. On other systems, photographers drag the files. */
export function initEditors(): void {
  const { handle } = mainMessages
  handle('ship-to-lightroom-classic', async (given, updateChannel) => {
    // The channel's callback sets this flag and the running shipment reads it between its waits,
    // so a cancellation takes effect at the next check and does not interrupt a command.
    let isCancelled = false
    const channel = openCallChannel('ship-progress', updateChannel, () => {
      isCancelled = true
    })
    try {
      await shipToLightroomClassic(
        given,
        (code, handoff) => channel.tell(code, handoff),
        () => isCancelled,
      )
    } finally {
      channel.close()
    }
  })
  handle('ship-to-lightroom-cc', async ({ appPath, files, shipAllImages, projectPath }) => {
    log.info('Shipping to Lightroom CC started...')
    // The whole project goes as one folder path, without looking for the single files.
    await openWith(appPath, shipAllImages ? [projectPath] : await existing(files))
  })
  handle('open-with-application', async ({ appPath, files }) => {
    log.info(`Shipping to ${path.parse(appPath).name} started...`)
    await openWith(appPath, await existing(files))
  })
  handle('ship-to-capture-one', async (files, appPath) => {
    log.info('SHIP - TRYING PATH ', appPath)
    log.info('Ship - With Files ', files)
    // The worker gets the name without its extension: /Applications/Capture One.app becomes
    // Capture One.
    const request: CaptureOneShipRequest = { shipPaths: files, applicationName: path.parse(appPath).name }
    await runUtility('captureOneShipper.ts', [JSON.stringify(request)], captureOneWorker)
  })
  handle('create-lightroom-catalog', createLightroomClassicCatalog)
  handle('has-sample-catalog', hasSampleCatalog)
  handle('get-open-lightroom-catalog', getOpenLightroomCatalog)
  handle('list-lightroom-catalogs', listLightroomCatalogs)
}

export interface CaptureOneShipRequest {
  shipPaths: string[]
  applicationName: string
}

/**
 * Keeps the files that are on the drive. Missing ones are logged and left out, so they do not stop
 * the rest.
 */
async function existing(files: string[]): Promise<string[]> {
  const found = await onDrive('filesAmong', files)
  const there = new Set(found)
  const missing = files.filter(file => !there.has(file))
  if (missing.length) log.info('The following files were not found in the source folder, not shipping them', missing)
  return found
}

async function openWith(appPath: string, paths: string[]): Promise<void> {
  log.info('App path provided: ', appPath)
  const { error } = await execCommandOnFork('open', ['-a', appPath, ...paths])
  if (!error) return
  log.error(`Editing Program error: ${error.message}`)
  throw error
}
