/*
 * Combines the copies that fill the same project into one entry with summed counts, a percentage
 * and the project's name. `mergeIngestions` passes each partial result through `withProgress`, so
 * the percentage is recomputed as counts are added.
 */
import { percentOf } from '../../core/percentOf.ts'
import type { IncompleteIngestion, Project } from './project.ts'

/** All copies into one project, combined into one. */
export interface MergedIngestion extends IncompleteIngestion {
  projectName?: string
  percentComplete: number
}

export const isUnfinished = ({ status }: IncompleteIngestion) => status !== 'Complete'

/** Returns "Copying" while at least one copy is running, and "Complete" only if none was interrupted. */
export function statusOfAll(ingestions: readonly IncompleteIngestion[]): 'Copying' | 'Interrupted' | 'Complete' {
  // An empty list has neither status and yields "Complete".
  const has = (wanted: string) => ingestions.some(({ status }) => status === wanted)
  if (has('Copying')) return 'Copying'
  return has('Interrupted') ? 'Interrupted' : 'Complete'
}

export function mergeIngestions(
  ingestions: Iterable<IncompleteIngestion>,
  projects: Record<string, Project>,
): Map<string, MergedIngestion> {
  const merged = new Map<string, MergedIngestion>()
  for (const ingestion of ingestions) {
    const before = merged.get(ingestion.projectId)
    const sum = before && {
      assetsProcessed: (before.assetsProcessed ?? 0) + (ingestion.assetsProcessed ?? 0),
      totalAssetCount: (before.totalAssetCount ?? 0) + (ingestion.totalAssetCount ?? 0),
    }
    // Copies at 30 of 100 and 10 of 50 give 40 of 150. Where both copies have another field, the
    // later one wins; for the first copy `sum` is undefined and adds nothing.
    const all = { ...before, ...ingestion, ...sum }
    merged.set(ingestion.projectId, withProgress(all, projects[ingestion.projectId]))
  }
  return merged
}

function withProgress(ingestion: IncompleteIngestion, project: Project | undefined): MergedIngestion {
  const percentComplete = percentOf(ingestion.assetsProcessed, ingestion.totalAssetCount)
  return { ...ingestion, projectName: project?.name, percentComplete }
}
