import { SCAN_PROBLEMS } from '../../../platform/engine/contract.ts'
import { type IncompleteIngestion, PROGRESS_COUNTER_PAIRS, PROGRESS_COUNTERS, type Project } from './project.ts'

/** A project as an event reports it. Events can overtake each other: within a scan no counter runs backwards. */
export function mergeProjectProgress(stored: Project | undefined, incoming: Project): Project {
  if (!stored) return incoming
  const merged = { ...stored, ...incoming }
  for (const [counter, total] of PROGRESS_COUNTER_PAIRS) {
    if ((incoming[counter] ?? Infinity) >= (stored[counter] ?? -Infinity)) continue
    merged[counter] = stored[counter]
    merged[total] = stored[total]
  }
  return merged
}

/** A project as the list gives it: only events move the counters of one that is held already. */
export function mergeListedProject(stored: Project | undefined, listed: Project): Project {
  const merged = { ...listed }
  for (const counter of PROGRESS_COUNTERS) if (stored?.[counter] !== undefined) merged[counter] = stored[counter]
  return merged
}

/** An ingestion as an event reports it: its counts only grow. */
export function mergeIngestProgress(
  stored: IncompleteIngestion | undefined,
  incoming: IncompleteIngestion,
): IncompleteIngestion {
  if (!stored) return incoming
  const newer = (incoming.assetsProcessed ?? 0) > (stored.assetsProcessed ?? 0)
  const { assetsProcessed, totalAssetCount } = newer ? incoming : stored
  return { ...stored, ...incoming, assetsProcessed, totalAssetCount }
}

export interface ProjectError {
  name: string
  message: string
}

/** The folder holds no photographs: the source page says so. */
export function discoveryError(errors: readonly string[] | undefined): ProjectError | null {
  return errors?.[0] === SCAN_PROBLEMS.nothingFound ? { name: 'UNSUPPORTED_FILETYPES', message: '' } : null
}
