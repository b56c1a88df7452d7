import {
  type IngestProblem,
  PROJECT_COMPLETE_MASK,
  ProjectStatus,
  SCENE_RANKING_READY_MASK,
  SCENES_READY_MASK,
} from '../../../platform/engine/contract.ts'

export { ProjectStatus }

/** Progress of a scan: how many images each of its stages has done, of how many. */
export const PROGRESS_COUNTER_PAIRS = [
  ['metadataReadProcessed', 'metadataReadTotal'],
  ['assessmentsProcessed', 'assessmentsTotal'],
  ['scenesProcessed', 'scenesTotal'],
  ['preEditProcessed', 'preEditTotal'],
  ['duplicatesProcessed', 'duplicatesTotal'],
  ['peopleProcessed', 'peopleTotal'],
] as const
export const PROGRESS_COUNTERS = PROGRESS_COUNTER_PAIRS.flat()
export type ProgressCounter = (typeof PROGRESS_COUNTERS)[number]

/** One project as the engine describes it. */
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
  /** Its folder can be reached. */
  available: boolean
  readOnly: boolean
  generatePreviews: boolean
  assetCount: number
  /** How many of them have a RAW file, if the engine has counted them. */
  rawCount?: number
  /** Another number each time that the cover has changed. */
  cover?: number
  /** While its files are being found. */
  assetsProcessed?: number
  totalAssetCount?: number
  activeImageId: null
  /** Why its scan stands still, in the engine's words, until it reports anything else. */
  scanProblem?: string
  /** When this page first heard that its folder cannot be reached. */
  awaySince?: number
  provenance?: Record<string, unknown>
}

/** A copy from a card that the engine has not finished, or that was started in this run. */
export interface IncompleteIngestion {
  id: string
  projectId: string
  /** "Copying", "Interrupted", "Complete" and other words of the engine. */
  status: string
  assetsProcessed?: number
  totalAssetCount?: number
  /** Of these lay there before, and were not copied again. */
  assetsThere?: number
  startedAt?: number
  ingestSizeBytes?: number
  /** Why it was interrupted. */
  problem?: IngestProblem
  /** Paths of photographs that the card does not give. */
  unreadable?: string[]
  /** Its photographs get names by the formula once all of them are there. */
  renameFiles?: boolean
  /** They are added to a shoot that was there before. */
  isForExistingProject?: boolean
  backupDestinationCount?: number
  backupDestinationDriveTypes?: string[]
  /** The dialog in which it was ordered, for usage events. */
  quickIngest?: { modalId: string; cardName: string }
}

const hasAll = (project: Project, mask: number) => (project.status & mask) === mask

export const isProjectArchived = (project: Project) => hasAll(project, ProjectStatus.Archived)
/** One that is scanned anew keeps its place: its photographs are known. */
export const isProjectListed = (project: Project) =>
  (project.assetCount > 0 || isDiscoveryOver(project)) && !isProjectArchived(project)
/** Its folder has been listed, or holds nothing that can be shown. */
export const isDiscoveryOver = (project: Project) =>
  (project.status & (ProjectStatus.Discovered | ProjectStatus.Failed)) !== 0
/** From when on its photographs cannot be had: the folder holds none, or is away for longer than a disk needs to wake up. */
export const lostFrom = (project: Project): number =>
  isDiscoveryOver(project) && !project.assetCount ? 0 : (project.awaySince ?? Infinity) + WAKING_MS
const WAKING_MS = 10_000
/** Every stage of the scan is done; an archived project may be, too. */
export const isProjectProcessed = (project: Project) => hasAll(project, PROJECT_COMPLETE_MASK)
export const isProjectComplete = (project: Project) => isProjectProcessed(project) && !isProjectArchived(project)
export const isMetadataRead = (project: Project) => (project.status & ProjectStatus.MetadataRead) !== 0
export const areScenesReady = (project: Project) => hasAll(project, SCENES_READY_MASK)
export const isSceneRankingReady = (project: Project) => hasAll(project, SCENE_RANKING_READY_MASK)
export const isCloudProject = (project: Project) => project.projectType === 'cloud'
