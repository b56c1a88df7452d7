import {
  type IngestProblem,
  PROJECT_COMPLETE_MASK,
  ProjectStatus,
  SCENE_RANKING_READY_MASK,
  SCENES_READY_MASK,
} from '../../../platform/engine/contract.ts'
import type { FilenameFormulaBlock } from '../../preferences/model/preferences.ts'

export { ProjectStatus }

/** The counters of each stage of a scan: images done, and images in all. */
export const PROGRESS_COUNTER_PAIRS = [
  ['metadataReadProcessed', 'metadataReadTotal'],
  ['assessmentsProcessed', 'assessmentsTotal'],
  ['scenesProcessed', 'scenesTotal'],
  ['preEditProcessed', 'preEditTotal'],
  ['duplicatesProcessed', 'duplicatesTotal'],
  ['peopleProcessed', 'peopleTotal'],
] as const
export const PROGRESS_COUNTERS = PROGRESS_COUNTER_PAIRS.flat()
type ProgressCounter = (typeof PROGRESS_COUNTERS)[number]

/** A project as the engine describes it. */
export interface Project extends Partial<Record<ProgressCounter, number>> {
  id: string
  name: string
  path: string
  /** `ProjectStatus` bits. */
  status: number
  projectType?: 'cloud' | 'package'
  shootType?: string
  shootTypeConfidence?: number
  createdAt: string
  lastAccessed: string
  /** Whether its folder can be reached. */
  available: boolean
  readOnly: boolean
  generatePreviews: boolean
  assetCount: number
  /** How many images have a RAW file, if the engine has counted them. */
  rawCount?: number
  /** Changes each time the cover changes. */
  cover?: number
  /** Progress while the engine finds the files. */
  assetsProcessed?: number
  totalAssetCount?: number
  activeImageId: null
  /** Why the scan has stopped, in the engine's words, until the engine reports anything else. */
  scanProblem?: string
  /** When this page first learned that the folder cannot be reached. */
  awaySince?: number
  provenance?: Record<string, unknown>
}

/** A copy from a card that is unfinished, or was started in this session. */
export interface IncompleteIngestion {
  id: string
  projectId: string
  /** "Copying", "Interrupted", "Complete" or another status of the engine. */
  status: string
  assetsProcessed?: number
  totalAssetCount?: number
  /** How many of the photographs were already at the destination and were not copied again. */
  assetsThere?: number
  startedAt?: number
  ingestSizeBytes?: number
  /** Why the copy was interrupted. */
  problem?: IngestProblem
  /** Paths of photographs that cannot be read from the card. */
  unreadable?: string[]
  /** Whether the photographs are renamed by the formula once all of them are copied. */
  renameFiles?: boolean
  /** The formula that applied when copying started. After a restart, the current one applies. */
  formula?: FilenameFormulaBlock[]
  /** Whether the photographs are added to an existing shoot. */
  isForExistingProject?: boolean
  backupDestinationCount?: number
  backupDestinationDriveTypes?: string[]
  /** The dialog from which the copy was started, for usage events. */
  quickIngest?: { modalId: string; cardName: string }
}

const hasAll = (project: Project, mask: number) => (project.status & mask) === mask

export const isProjectArchived = (project: Project) => hasAll(project, ProjectStatus.Archived)
/** Whether the list shows the project. During a rescan it stays listed, because its photographs are known. */
export const isProjectListed = (project: Project) =>
  (project.assetCount > 0 || isDiscoveryOver(project)) && !isProjectArchived(project)
/** Whether the engine has listed the folder, or found nothing in it that can be shown. */
export const isDiscoveryOver = (project: Project) =>
  (project.status & (ProjectStatus.Discovered | ProjectStatus.Failed)) !== 0
export const isFolderEmpty = (project: Project) => isDiscoveryOver(project) && !project.assetCount
/**
 * Returns the time from which the photographs count as unavailable: at once if the folder holds none, otherwise when it
 * has been unreachable for longer than a disk needs to wake up.
 */
export const unavailableFrom = (project: Project): number =>
  isFolderEmpty(project) ? 0 : (project.awaySince ?? Infinity) + WAKING_MS
const WAKING_MS = 10_000
/** Whether every stage of the scan is done. This can be true for an archived project. */
export const isProjectProcessed = (project: Project) => hasAll(project, PROJECT_COMPLETE_MASK)
export const isProjectComplete = (project: Project) => isProjectProcessed(project) && !isProjectArchived(project)
export const isMetadataRead = (project: Project) => (project.status & ProjectStatus.MetadataRead) !== 0
export const areScenesReady = (project: Project) => hasAll(project, SCENES_READY_MASK)
export const isSceneRankingReady = (project: Project) => hasAll(project, SCENE_RANKING_READY_MASK)
export const isCloudProject = (project: Project) => project.projectType === 'cloud'
