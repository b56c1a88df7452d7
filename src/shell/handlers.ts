import { readdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { markCleared } from '../../platform/damaged.ts'
import { mainMessages } from './messages.ts'
import { getAppDataPath, getCachePath, getDatabasePaths, getEditDataPath, getProjectCoverCachePath } from './paths.ts'
import { releaseReserve } from './reserve.ts'
import { runtime } from './runtime.ts'
import { initXpApiListeners } from './services.ts'
import { readSetting, writeSetting } from './settings.ts'
import { store } from './store.ts'
import { reportCrash } from './support/crashReports.ts'
import { log, logFile } from './support/log.ts'
import { downloadSupportPack } from './support/supportPack.ts'
import { initSystemMenu } from './window/menu.ts'

export function registerIpcListeners(): void {
  initXpApiListeners()
  initSystemMenu()
  const { on } = mainMessages
  on('window/bring-to-front', () => store.getMainWindow()?.focus())
  on('update-online-status', online => store.setIsOnline(online))
  on('purge-database', purgeDatabase)
  on('restart-app', () => {
    log.warn('[Relaunch] restart-app -> relaunch')
    runtime.relaunch()
    runtime.exit()
  })
  on('use-reserve', releaseReserve)
  on('ondragstart', (paths, picture) => store.getMainWindow()?.dragFiles(paths, picture))
  on('open-with-finder', path => runtime.reveal(path))
  on('clear-app-data-cache', clearAppDataCache)
  on('theme-chosen', theme => {
    if (theme !== readSetting('theme')) void writeSetting('theme', theme)
  })
  on('report-crash', reportCrash)
  on('download-support-pack', () => void downloadSupportPack())
}

async function purgeDatabase(): Promise<void> {
  const { primary, secondary } = getDatabasePaths()
  await stopEngineAndRelaunch('purge-database', async () => {
    markCleared(primary) // keeps presets and copies from cards, which only the engine can tell apart from the rest
    await rm(secondary, { force: true })
    for (const folder of [getCachePath(), getProjectCoverCachePath()]) await remove(folder)
  })
}

async function clearAppDataCache(): Promise<void> {
  await stopEngineAndRelaunch('clear-app-data-cache', async () => {
    await store.getMainWindow()?.clearData()
    await removeFilesBelow(getAppDataPath())
    await remove(getEditDataPath())
  })
}

/** Restarts the program even if the work fails. */
async function stopEngineAndRelaunch(name: string, work: () => Promise<void>): Promise<void> {
  try {
    await store.getQuorrinManager()?.stop({ noRestart: true })
    await work()
  } catch (error) {
    console.error(`error: ${(error as Error).message}`)
  } finally {
    log.warn(`[Relaunch] ${name} -> relaunch`)
    runtime.relaunch()
    mainMessages.send('app-restarting')
    runtime.quit()
  }
}

/** Deletes files but keeps the folders. Does not follow links to other folders. */
async function removeFilesBelow(root: string): Promise<void> {
  const { primary, primaryBackups, secondary } = getDatabasePaths()
  const kept = new Set([primary, ...primaryBackups, secondary, getEditDataPath(), path.dirname(logFile)])
  for (const name of ['lock', 'lock.socket', 'lock-journal', 'cloud', 'page']) kept.add(path.join(root, name))
  const clear = async (folder: string): Promise<void> => {
    const entries = await readdir(folder, { withFileTypes: true })
    await Promise.all(
      entries.map(async entry => {
        const place = path.join(folder, entry.name)
        if (kept.has(place)) return
        await (entry.isDirectory() ? clear(place) : rm(place, { force: true }))
      }),
    )
  }
  await clear(root)
}

const remove = (folder: string) => rm(folder, { recursive: true, force: true })
