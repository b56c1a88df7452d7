import { readAssets } from '../clients/engine/assets.ts'
import { renameFiles } from '../clients/engine/files.ts'
import { request } from '../clients/engine/request.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { normalizeProjectAssets } from '../images/model/assets.ts'
import type { Asset } from '../images/model/image.ts'
import { hasMetadataRead } from '../images/select.ts'
import { selectFilenameFormula } from '../preferences/select.ts'
import { newPaths, nextIndex } from './model/formula.ts'

/**
 * Renames the photographs that were copied into a project by the formula, numbered by capture time. Existing
 * photographs keep their names, and the numbers continue after theirs. Returns whether it succeeded.
 */
export async function renameCopied(
  projectId: string,
  projectName: string,
  formula = selectFilenameFormula(appStore.getState()),
): Promise<boolean> {
  const images = await readCopied(projectId)
  if (!images) return false
  const taken = ({ captureTimestamp = Number.POSITIVE_INFINITY }: Asset) => captureTimestamp
  const copied = images.copied.toSorted((one, other) =>
    taken(one) < taken(other) ? -1 : taken(one) > taken(other) ? 1 : 0,
  )
  if (!copied.length) return true // they were already renamed, before a restart
  const { others } = images
  const first = nextIndex(others, formula, projectName)
  const paths = others.map(({ path }) => path)
  const renamed = await renameFiles(newPaths(copied, formula, projectName, paths, first))
  if (renamed.type === 'failure')
    log.error('Copied files could not be renamed', { projectId, problem: renamed.problem })
  return renamed.type === 'success'
}

const LOOKS_IN_VAIN = 60

/** Reads the photographs once all their capture times are known. With thousands on a slow disk, this takes minutes. */
async function readCopied(projectId: string): Promise<{ copied: Asset[]; others: Asset[] } | undefined> {
  let known = 0
  for (let look = 0; look < LOOKS_IN_VAIN; look++) {
    const [ids, assets] = await Promise.all([
      request('listIngestedAssets', { params: { project: projectId } }),
      readAssets(projectId),
    ])
    if (ids.error || assets.error) return undefined
    const isCopied = new Set(ids.data.data.map(({ id }) => id))
    const images = normalizeProjectAssets(assets.data).buckets.flat()
    const copied = images.filter(({ id }) => isCopied.has(id))
    const knownNow = copied.filter(hasMetadataRead).length
    if (knownNow === copied.length) return { copied, others: images.filter(({ id }) => !isCopied.has(id)) }
    if (knownNow > known) look = 0
    known = knownNow
    await new Promise(done => setTimeout(done, 1000))
  }
  return undefined
}
