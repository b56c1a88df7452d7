import { constants } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import path from 'node:path'
import coerce from 'semver/functions/coerce.js'
import gte from 'semver/functions/gte.js'
import { exists } from '../../../platform/files.ts'
import { log } from '../support/log.ts'

interface Sample {
  key: string
  /** The first version of Lightroom Classic that it is for. */
  since: string
  file: string
  /** Whether a folder belongs to the catalog. */
  hasData?: boolean
}
/** Sorted with the newest first. */
const SAMPLE_LIGHTROOM_CATALOGS: readonly Sample[] = [
  { key: 'v15.4+', since: '15.4.0', file: 'sample-v15.4+.lrcat', hasData: true },
  { key: 'v15.0+', since: '15.0.0', file: 'sample-v15.0+.lrcat', hasData: true },
  { key: 'v14.0+', since: '14.0.0', file: 'sample-v14.0+.lrcat', hasData: true },
  { key: 'v13.5+', since: '13.5.0', file: 'sample-v13.3+.lrcat', hasData: true },
  { key: 'v13.3+', since: '13.3.0', file: 'sample-v13.3+.lrcat' },
  { key: 'v13+', since: '13.0.0', file: 'sample-v13+.lrcat' },
  { key: 'v12.2+', since: '12.2.0', file: 'sample-v12.2+.lrcat' },
  { key: 'v12+', since: '12.0.0', file: 'sample-v12+.lrcat' },
  { key: 'v11-', since: '0.0.0', file: 'sample-v11-.lrcat' },
]

/** The folder of empty catalogs for each version. Whoever builds the program has to put them there. */
const assetsPath = () => process.env.APP_ASSETS_PATH || path.resolve(import.meta.dirname, '../../../assets')

export function sampleCatalogFor(version: string): Sample {
  const known = coerce(version)
  const found = SAMPLE_LIGHTROOM_CATALOGS.find(({ since }) => known && gte(known, since))
  if (found) return found
  const usual = SAMPLE_LIGHTROOM_CATALOGS.find(({ key }) => key === 'v13.3+')!
  log.info(
    `Could not find a matching Lightroom sample catalog for ${version} during new catalog creation. Using ${usual.key}`,
  )
  return usual
}

/** Whether the catalog comes with the program, so that nobody has edited anything in it. */
export const isSampleCatalog = (name: string): boolean => SAMPLE_LIGHTROOM_CATALOGS.some(({ file }) => file === name)

export const hasSampleCatalog = (version: string): Promise<boolean> =>
  exists(path.join(assetsPath(), sampleCatalogFor(version).file))

/** Creates a catalog in a new folder. The folder must not exist yet, but its parent must. */
export async function createLightroomClassicCatalog(catalog: string, version: string): Promise<void> {
  const { file, hasData } = sampleCatalogFor(version)
  await mkdir(path.dirname(catalog))
  await copyFile(path.join(assetsPath(), file), catalog, constants.COPYFILE_EXCL)
  if (hasData) await mkdir(`${catalog}-data`)
}
