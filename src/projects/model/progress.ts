import { SCAN_PROBLEMS } from '../../../platform/engine/contract.ts'
import { type IncompleteIngestion, PROGRESS_COUNTER_PAIRS, PROGRESS_COUNTERS, type Project } from './project.ts'

/** Merges a project from an event. Events can overtake each other, so no counter decreases within a scan. */
export function mergeProjectProgress(stored: Project | undefined, incoming: Project, at = 0): Project {
  const awaySince = absence(stored, incoming, at)
  if (!stored) return { ...incoming, awaySince }
  const merged = { ...stored, ...incoming, awaySince }
  for (const [counter, total] of PROGRESS_COUNTER_PAIRS) {
    if ((incoming[counter] ?? Infinity) >= (stored[counter] ?? -Infinity)) continue
    merged[counter] = stored[counter]
    merged[total] = stored[total]
  }
  return merged
}

/** Merges a project from the list. Only events change the counters of a project that is already in the store. */
export function mergeListedProject(stored: Project | undefined, listed: Project, at = 0): Project {
  const merged = { ...listed, scanProblem: stored?.scanProblem, awaySince: absence(stored, listed, at) }
  for (const counter of PROGRESS_COUNTERS) if (stored?.[counter] !== undefined) merged[counter] = stored[counter]
  return merged
}

const absence = (stored: Project | undefined, now: Project, at: number) =>
  now.available ? undefined : (stored?.awaySince ?? at)

/** Merges the progress of a copy from an event. Its counts never decrease. */
export function mergeIngestProgress(
  stored: IncompleteIngestion | undefined,
  incoming: IncompleteIngestion,
): IncompleteIngestion {
  if (!stored) return incoming
  const newer = (incoming.assetsProcessed ?? 0) > (stored.assetsProcessed ?? 0)
  const { assetsProcessed, totalAssetCount } = newer ? incoming : stored
  const { problem, unreadable } = incoming // these disappear once the copy continues
  return { ...stored, ...incoming, assetsProcessed, totalAssetCount, problem, unreadable }
}

export interface ProjectError {
  name: string
  message: string
}

/** Returns the error that the source page shows when the folder holds no photographs, or none that can be read. */
export function discoveryError(errors: readonly string[] | undefined): ProjectError | null {
  const { nothingFound, unreadable } = SCAN_PROBLEMS
  const names: Record<string, string> = { [nothingFound]: 'UNSUPPORTED_FILETYPES', [unreadable]: 'UNREADABLE_FOLDER' }
  const name = names[errors?.[0] ?? '']
  return name ? { name, message: '' } : null
}
