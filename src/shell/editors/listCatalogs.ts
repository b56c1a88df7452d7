import path from 'node:path'
import { execCommandOnFork, onDrive } from '../helpers/helpers.ts'
import { log } from '../support/log.ts'
import { isSampleCatalog } from './sampleCatalogs.ts'

/** Returns the catalogs that Spotlight knows, the latest first. Returns none on other systems. */
export async function listLightroomCatalogs(): Promise<string[]> {
  if (process.platform !== 'darwin') return []
  const query = ['-0', 'kMDItemDisplayName == *.lrcat'] // names can contain line breaks
  // Spotlight may write to its error output without an error, because it also reports there which languages it loads.
  const { data, error } = await execCommandOnFork('mdfind', query, { useExec: true, mayComplain: true })
  if (error) log.info(`List LR catalogs stderr: ${error.message}`)
  const found = (data ?? '').split('\0').filter(place => place && !isSampleCatalog(path.posix.basename(place)))
  const changed = await Promise.all(
    found.map(async place => ({ place, at: await onDrive('modifiedTime', place).catch(() => new Date(0)) })),
  )
  return changed.sort((a, b) => Number(b.at) - Number(a.at)).map(({ place }) => place)
}
