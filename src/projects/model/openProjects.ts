import type { SavedFilters } from '../../core/actions.ts'
import type { IdSet } from '../../core/idMap.ts'
import type { ProjectView } from '../../core/routes.ts'

/** The state in which the photographer left an open project. */
export interface OpenProject {
  projectId: string
  activeImageId: string | null
  /** Filter types whose sections are shown. */
  activeFilterTypes: string[]
  filtersOpen?: boolean
  savedFilters?: SavedFilters
  lastView?: ProjectView
  sortKey?: string
  sortDirection?: 'asc' | 'desc'
  sortOption?: string
  filters?: SavedFilters
}
/** A project whose tab shows the progress of a copy from a card. */
interface OpenIngestion {
  ingestId: string
}
export type OpenProjectState = OpenProject | OpenIngestion
/** Open projects in the order of their tabs, keyed by project id. */
export type OpenProjects = Record<string, OpenProjectState>

export const isProjectEntry = (entry: OpenProjectState | undefined): entry is OpenProject =>
  !!entry && 'projectId' in entry

/** What the photographer has viewed and chosen in one project. */
export interface ProjectUiState {
  hasVisitedScenesView?: boolean
  filtersHaveBeenOpened?: boolean
  /** When the scan started, until its end is reported. */
  scanStartedAt?: number
  capabilitiesAvailableAtScanTime?: string[]
  imageIdsViewed?: IdSet
  numberOfImagesViewed?: number
  duplicateStackMode?: DuplicateStackMode
  expandedDuplicateGroupIds?: string[]
  hasBeenAskedForShootType?: boolean
  keySubjectHighlightVisible?: boolean
  shootHighlightsMode?: boolean
}
export type DuplicateStackMode = 'stack' | 'dont-stack'

/** Returns only what the ranking of photographs needs: the engine's capabilities when each project was scanned. */
export function scanCapabilitiesOnly(projects: Record<string, ProjectUiState>): Record<string, ProjectUiState> {
  const scanned = Object.entries(projects).filter(([, ui]) => ui.capabilitiesAvailableAtScanTime)
  return Object.fromEntries(
    scanned.map(([id, { capabilitiesAvailableAtScanTime }]) => [id, { capabilitiesAvailableAtScanTime }]),
  )
}

/**
 * Inserts an entry before the one at `index`. Without an index, or with one beyond the end, it keeps its place or comes
 * last.
 */
export function insertAtIndex(entries: OpenProjects, entry: OpenProjectState, index?: number | null): OpenProjects {
  const key = 'projectId' in entry ? entry.projectId : entry.ingestId
  const others = Object.entries(entries)
  if (index === null || index === undefined || index >= others.length) return { ...entries, [key]: entry }
  const at = others[index]![0]
  return Object.fromEntries(
    others.flatMap(other => {
      const kept = other[0] === key ? [] : [other]
      return other[0] === at ? [[key, entry] as const, ...kept] : kept
    }),
  )
}
