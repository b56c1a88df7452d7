import type { OpenProject, OpenProjects, ProjectUiState } from './openProjects.ts'
import type { ProjectError } from './progress.ts'
import type { IncompleteIngestion, Project } from './project.ts'

export interface ProjectsState {
  projects: Record<string, Project>
  incompleteIngestions: Record<string, IncompleteIngestion>
  /** Copies that are being written to backup folders, keyed by project id. */
  backupsInProgress: Record<string, BackupProgress>
  ingestStartingSince: number | null
  error: ProjectError | null
  isFetching: boolean
  isDeleting: boolean
  /** The project and image that were open when the application restarted for an update. */
  savedState: { activeProjectId: string; activeImageId: string } | null
  openProjects: OpenProjects
  projectsUI: Record<string, ProjectUiState>
  /** The project whose images are in the viewer. */
  activeProjectId: string | null
  isFocusScoreFilterMenuOpen: boolean
  isFirstPassPlusFilterMenuOpen: boolean
  isPersonFilterMenuOpen: boolean
  /** What to do once a new project is shown: "open_edit_modal" opens the ship dialog. */
  postCreateProjectAction: string | null
  /** The project made by the current creation flow. */
  projectCreationFlowProjectId?: string
}
export interface BackupProgress {
  assetsBackedUp: number
  totalBackups: number
  numDestinations: number
}

export const projectsInitialState: ProjectsState = {
  projects: {},
  incompleteIngestions: {},
  backupsInProgress: {},
  ingestStartingSince: null,
  error: null,
  isFetching: false,
  isDeleting: false,
  savedState: null,
  openProjects: {},
  projectsUI: {},
  activeProjectId: null,
  isFocusScoreFilterMenuOpen: false,
  isFirstPassPlusFilterMenuOpen: false,
  isPersonFilterMenuOpen: false,
  postCreateProjectAction: null,
}

/** What is saved when the photographer leaves a project. */
export type ProjectViewState = Pick<
  OpenProject,
  'activeImageId' | 'sortKey' | 'sortDirection' | 'sortOption' | 'filters' | 'savedFilters' | 'filtersOpen'
>
