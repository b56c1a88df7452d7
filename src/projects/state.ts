import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { closeProject, imagesDeleted, openProjectReady, projectActivated, projectsDeleted } from '../core/actions.ts'
import { dropId, putId } from '../core/idMap.ts'
import type { ProjectView } from '../core/routes.ts'
import type { ProjectCreation } from './model/creation.ts'
import {
  insertAtIndex,
  isProjectEntry,
  type OpenProject,
  type OpenProjects,
  type ProjectUiState,
} from './model/openProjects.ts'
import {
  discoveryError,
  mergeIngestProgress,
  mergeListedProject,
  mergeProjectProgress,
  type ProjectError,
} from './model/progress.ts'
import { type IncompleteIngestion, PROGRESS_COUNTERS, type Project, ProjectStatus } from './model/project.ts'

declare module '../core/store.ts' {
  interface RootState {
    projects: ProjectsState
  }
}

export interface ProjectsState {
  projects: Record<string, Project>
  incompleteIngestions: Record<string, IncompleteIngestion>
  /** Copies that an ingestion writes to backup folders, by project. */
  backupsInProgress: Record<string, BackupProgress>
  ingestStartingSince: number | null
  error: ProjectError | null
  isFetching: boolean
  isDeleting: boolean
  /** What was open when the application restarted for an update. */
  savedState: { activeProjectId: string; activeImageId: string } | null
  openProjects: OpenProjects
  projectsUI: Record<string, ProjectUiState>
  /** The project whose images the viewer holds. */
  activeProjectId: string | null
  isFocusScoreFilterMenuOpen: boolean
  isFirstPassPlusFilterMenuOpen: boolean
  isPersonFilterMenuOpen: boolean
  /** What happens once a new project is shown: "open_edit_modal" opens the ship dialog. */
  postCreateProjectAction: string | null
  /** The project made by the creation flow that is running. */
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

const SCAN_BEGINS_WITHIN_MS = 10_000

/** Actions that only start a workflow have no effect here. */
const starts = <Payload>() => ({
  reducer: (_: ProjectsState, _action: PayloadAction<Payload>) => {},
  prepare: (payload: Payload) => ({ payload }),
})

export const projects = createSlice({
  name: 'projects',
  initialState: projectsInitialState,
  reducers: {
    // ------------------------------------------------------------------------------------ the list and its requests
    fetchProjects: startRequest,
    projectsFetched: {
      reducer(state, { payload }: PayloadAction<{ projects: readonly Project[]; at: number }>) {
        state.isFetching = false
        state.projects = Object.fromEntries(
          payload.projects.map(listed => {
            const stored = state.projects[listed.id]
            const project = mergeListedProject(stored, listed, payload.at)
            // The engine has not begun a rescan that was just asked for: its old, complete state must not come back.
            // Later its word counts, for the event that told of the scan may have been missed.
            const { scanStartedAt = 0 } = state.projectsUI[listed.id] ?? {}
            if (stored?.status === ProjectStatus.None && payload.at - scanStartedAt < SCAN_BEGINS_WITHIN_MS)
              project.status = ProjectStatus.None
            return [listed.id, project]
          }),
        )
      },
      prepare: ({ projects }: { projects: readonly Project[] }) => ({ payload: { projects, at: Date.now() } }),
    },
    projectsFetchFailed: failRequest,

    /** The one way to a new project. A folder that has one opens that one. */
    createProjectFlow: starts<ProjectCreation>(),
    continueProjectCreation: starts<{ name: string; individualFileSelected?: boolean }>(),
    cancelProjectCreation: starts<void>(),
    /** Somebody begins a new project; `projectCreationId` goes with all that is told of it. */
    projectCreationStarted: starts<{ projectCreationId: string; trigger: 'button_click' | 'folder_drop' }>(),
    /** A new project shows its photographs. */
    projectImported: starts<{ project: Project }>(),
    /** From the last photograph that was assessed to the end of the scan. */
    assessmentsTimingRecorded: starts<{ scene_to_image_ids: Record<string, string[]>; duration_ms: number }>(),
    setProjectCreationFlowProjectId(state, { payload }: PayloadAction<{ projectId?: string }>) {
      state.projectCreationFlowProjectId = payload.projectId
    },
    createProject(
      state,
      _: PayloadAction<{
        name: string
        path: string
        generatePreviews: boolean
        skipIngestSuggestion?: boolean
        projectType?: Project['projectType']
      }>,
    ) {
      state.error = null
    },
    projectCreated(state, { payload: { project } }: PayloadAction<{ project: Project }>) {
      state.projects[project.id] = { ...project, ...state.projects[project.id] }
      state.projectCreationFlowProjectId = project.id
    },
    projectCreationFailed(state, { payload }: PayloadAction<{ error: ProjectError }>) {
      state.error = payload.error
      delete state.projectCreationFlowProjectId
    },

    updateProject: {
      reducer(
        state,
        _: PayloadAction<{ id: string; attributes: Partial<Pick<Project, 'name' | 'path'>>; notify: boolean }>,
      ) {
        state.error = null
        state.isFetching = true
      },
      prepare: (payload: { id: string; attributes: Partial<Pick<Project, 'name' | 'path'>>; notify?: boolean }) => ({
        payload: { notify: true, ...payload },
      }),
    },
    projectUpdated(state, { payload: { project } }: PayloadAction<{ project: Project; notify?: boolean }>) {
      state.isFetching = false
      const known = state.projects[project.id]
      if (known) Object.assign(known, { name: project.name, path: project.path })
    },
    projectUpdateFailed: failRequest,

    deleteProjects(state, _: PayloadAction<{ ids: readonly string[]; notify?: boolean }>) {
      state.error = null
      state.isDeleting = true
    },
    projectsDeletionFailed(state, { payload }: PayloadAction<{ error: ProjectError }>) {
      state.isDeleting = false
      state.error = payload.error
    },

    projectUpdatedFromEngine: {
      reducer(
        state,
        {
          payload: { project, errors, at },
        }: PayloadAction<{ project: Project; errors?: readonly string[]; at: number }>,
      ) {
        const merged = mergeProjectProgress(state.projects[project.id], project, at)
        state.projects[project.id] = { ...merged, scanProblem: errors?.[0] }
        state.error = discoveryError(errors)
      },
      prepare: (payload: { project: Project; errors?: readonly string[] }) => ({
        payload: { ...payload, at: Date.now() },
      }),
    },
    setProjectAssetCount(state, { payload }: PayloadAction<{ projectId: string; assetCount: number }>) {
      const project = state.projects[payload.projectId]
      if (project) project.assetCount = payload.assetCount
    },

    // ------------------------------------------------------------------------------------ opening and closing
    /** Only its tab asks for it: others go through `tabManager`. */
    openProject: starts<{ projectId: string; trigger?: string; individualFileSelected?: boolean }>(),
    openIngestion(state, { payload }: PayloadAction<{ projectId: string; openAtIndex?: number | null }>) {
      const { projectId, openAtIndex } = payload
      state.activeProjectId = null
      const left = state.openProjects[projectId] // photographs that join a shoot leave the place in it as it was
      const entry = isProjectEntry(left) ? left : { ingestId: projectId }
      state.openProjects = insertAtIndex(state.openProjects, entry, openAtIndex)
    },
    saveOpenProjectState(
      state,
      { payload: { projectId, payload } }: PayloadAction<{ projectId: string; payload: ProjectViewState }>,
    ) {
      state.openProjects[projectId] = { ...openedProject(state, projectId), ...payload }
      if (payload.filtersOpen) ui(state, projectId).filtersHaveBeenOpened = true
    },
    setProjectView(state, { payload }: PayloadAction<{ projectId: string; view: ProjectView }>) {
      openedProject(state, payload.projectId).lastView = payload.view
      if (payload.view === 'scenes') ui(state, payload.projectId).hasVisitedScenesView = true
    },
    rescanProject: starts<{ id: string }>(),
    changeProjectSource: starts<{ id: string }>(),
    openProjectFolder: starts<{ id: string }>(),
    saveStateForUpdate(state, { payload }: PayloadAction<{ savedState: ProjectsState['savedState'] }>) {
      state.savedState = payload.savedState
    },
    clearSavedProjectState(state) {
      state.savedState = null
    },

    // ------------------------------------------------------------------------------------ scans
    startProjectScanRequest: starts<{ projectId: string; isRescan: boolean }>(),
    projectScanStarted(
      state,
      {
        payload: { projectId, available, scanStartedAt, isRescan },
      }: PayloadAction<{ projectId: string; available: string[]; scanStartedAt: number; isRescan: boolean }>,
    ) {
      Object.assign(ui(state, projectId), { capabilitiesAvailableAtScanTime: available, scanStartedAt })
      const project = state.projects[projectId]
      if (!isRescan || !project) return
      for (const counter of PROGRESS_COUNTERS) delete project[counter]
      delete project.scanProblem
      project.status = ProjectStatus.None
    },
    projectScanEnded(state, { payload }: PayloadAction<{ projectId: string }>) {
      delete state.projectsUI[payload.projectId]?.scanStartedAt
    },

    // ------------------------------------------------------------------------------------ ingestions and backups
    fetchIncompleteIngestions: startRequest,
    incompleteIngestionsFetched(
      state,
      { payload }: PayloadAction<{ incompleteIngestions: readonly IncompleteIngestion[] }>,
    ) {
      state.isFetching = false
      state.incompleteIngestions = Object.fromEntries(
        payload.incompleteIngestions.map(fetched => [
          fetched.id,
          { ...state.incompleteIngestions[fetched.id], problem: undefined, unreadable: undefined, ...fetched },
        ]),
      )
    },
    incompleteIngestionsFetchFailed: failRequest,
    ingestionsStarted(state, { payload }: PayloadAction<readonly IncompleteIngestion[]>) {
      for (const ingestion of payload) {
        const heard = state.incompleteIngestions[ingestion.id] // events can be faster than the answer to the order
        state.incompleteIngestions[ingestion.id] = heard ? mergeIngestProgress(ingestion, heard) : ingestion
      }
    },
    /** Their shoot is open: the next copies into it count from zero. */
    ingestionsForgotten(state, { payload }: PayloadAction<readonly string[]>) {
      for (const id of payload) delete state.incompleteIngestions[id]
    },
    ingestionStatusUpdated(state, { payload }: PayloadAction<IncompleteIngestion>) {
      mergeIngestion(state, payload)
    },
    backupProgressUpdated(
      state,
      { payload: { projectId, ...progress } }: PayloadAction<{ projectId: string } & BackupProgress>,
    ) {
      state.backupsInProgress[projectId] = progress
    },
    backupFinished(state, { payload }: PayloadAction<{ projectId: string }>) {
      delete state.backupsInProgress[payload.projectId]
    },
    ingestStartRequested(state, { payload }: PayloadAction<{ since: number }>) {
      state.ingestStartingSince = payload.since
    },
    ingestStartSettled(state) {
      state.ingestStartingSince = null
    },

    // ------------------------------------------------------------------------------------ per project: seen and chosen
    addActiveFilterType(state, { payload }: PayloadAction<{ projectId: string; filter: string }>) {
      const entry = openedProject(state, payload.projectId)
      if (!entry.activeFilterTypes.includes(payload.filter)) entry.activeFilterTypes.push(payload.filter)
    },
    removeActiveFilterType(state, { payload }: PayloadAction<{ projectId: string; filter: string }>) {
      const entry = state.openProjects[payload.projectId]
      if (isProjectEntry(entry))
        entry.activeFilterTypes = (entry.activeFilterTypes ?? []).filter(type => type !== payload.filter)
    },
    setFocusScoreFilterMenuOpen(state, { payload }: PayloadAction<{ isOpen: boolean }>) {
      state.isFocusScoreFilterMenuOpen = payload.isOpen
    },
    setFirstPassPlusFilterMenuOpen(state, { payload }: PayloadAction<{ isOpen: boolean }>) {
      state.isFirstPassPlusFilterMenuOpen = payload.isOpen
    },
    setPersonFilterMenuOpen(state, { payload }: PayloadAction<{ isOpen: boolean }>) {
      state.isPersonFilterMenuOpen = payload.isOpen
    },
    resetAllImagesViewed(state) {
      for (const seen of Object.values(state.projectsUI)) seen.numberOfImagesViewed = 0
    },
    /** In the order in which they were looked at: an image can come more than once. */
    imagesViewed(state, { payload }: PayloadAction<{ projectId: string; imageIds: readonly string[] }>) {
      const seen = ui(state, payload.projectId)
      seen.numberOfImagesViewed = (seen.numberOfImagesViewed ?? 0) + payload.imageIds.length
      seen.imageIdsViewed ??= {}
      for (const id of payload.imageIds) putId(seen.imageIdsViewed, id, true)
    },
    stackAllDuplicates(state, { payload }: PayloadAction<{ projectId: string }>) {
      Object.assign(ui(state, payload.projectId), { duplicateStackMode: 'stack', expandedDuplicateGroupIds: [] })
    },
    unstackAllDuplicates(state, { payload }: PayloadAction<{ projectId: string }>) {
      ui(state, payload.projectId).duplicateStackMode = 'dont-stack'
    },
    expandDuplicateGroup(state, { payload }: PayloadAction<{ projectId: string; groupId: string }>) {
      const seen = ui(state, payload.projectId)
      const expanded = (seen.expandedDuplicateGroupIds ??= [])
      if (!expanded.includes(payload.groupId)) expanded.push(payload.groupId)
    },
    collapseDuplicateGroup(state, { payload }: PayloadAction<{ projectId: string; groupId: string }>) {
      const expanded = state.projectsUI[payload.projectId]?.expandedDuplicateGroupIds
      const at = expanded?.indexOf(payload.groupId) ?? -1
      if (at >= 0) expanded!.splice(at, 1)
    },
    setKeySubjectHighlightVisible(state, { payload }: PayloadAction<{ projectId: string; visible: boolean }>) {
      ui(state, payload.projectId).keySubjectHighlightVisible = payload.visible
    },
    setShootHighlightsMode(state, { payload }: PayloadAction<{ projectId: string; enabled: boolean }>) {
      ui(state, payload.projectId).shootHighlightsMode = payload.enabled
    },

    // ------------------------------------------------------------------------------------ shoot types
    shootTypeAsked(state, { payload }: PayloadAction<string>) {
      ui(state, payload).hasBeenAskedForShootType = true
    },
    projectShootTypeDetected(
      state,
      {
        payload: { projectId, shootType, shootTypeConfidence },
      }: PayloadAction<{ projectId: string; shootType?: string; shootTypeConfidence?: number | null }>,
    ) {
      const project = state.projects[projectId]
      if (project) Object.assign(project, { shootType, shootTypeConfidence: shootTypeConfidence ?? undefined })
    },
    setProjectShootType(state, { payload }: PayloadAction<{ projectId: string; shootType?: string }>) {
      const project = state.projects[payload.projectId]
      if (!project) return
      project.shootType = payload.shootType
      delete project.shootTypeConfidence
    },
    setPostCreateProjectAction(state, { payload }: PayloadAction<string | null>) {
      state.postCreateProjectAction = payload
    },
  },

  extraReducers: builder =>
    builder
      .addCase(projectActivated, (state, { payload }) => {
        state.activeProjectId = payload.id
      })
      .addCase(closeProject, state => {
        state.activeProjectId = null
      })
      .addCase(openProjectReady, (state, { payload: { id, activeFilters } }) => {
        if (isProjectEntry(state.openProjects[id])) return
        state.openProjects[id] = {
          projectId: id,
          activeImageId: null,
          activeFilterTypes: [...activeFilters],
          filtersOpen: true,
          savedFilters: {},
        }
      })
      .addCase(projectsDeleted, (state, { payload }) => {
        state.isDeleting = false
        for (const id of payload.ids) {
          delete state.projects[id]
          delete state.openProjects[id]
          delete state.projectsUI[id]
          if (state.activeProjectId === id) state.activeProjectId = null
        }
        for (const { id, projectId } of Object.values(state.incompleteIngestions))
          if (payload.ids.includes(projectId)) delete state.incompleteIngestions[id]
      })
      .addCase(imagesDeleted, (state, { payload: { activeProjectId, assetIds } }) => {
        const project = state.projects[activeProjectId]
        if (project) project.assetCount -= new Set(assetIds).size
        const seen = state.projectsUI[activeProjectId]
        for (const id of assetIds) dropId(seen?.imageIdsViewed ?? {}, id)
      }),
})

export const {
  fetchProjects,
  projectsFetched,
  projectsFetchFailed,
  createProjectFlow,
  continueProjectCreation,
  cancelProjectCreation,
  projectCreationStarted,
  projectImported,
  assessmentsTimingRecorded,
  setProjectCreationFlowProjectId,
  createProject,
  projectCreated,
  projectCreationFailed,
  updateProject,
  projectUpdated,
  projectUpdateFailed,
  deleteProjects,
  projectsDeletionFailed,
  projectUpdatedFromEngine,
  setProjectAssetCount,
  openProject,
  openIngestion,
  saveOpenProjectState,
  setProjectView,
  rescanProject,
  changeProjectSource,
  openProjectFolder,
  saveStateForUpdate,
  clearSavedProjectState,
  startProjectScanRequest,
  projectScanStarted,
  projectScanEnded,
  fetchIncompleteIngestions,
  incompleteIngestionsFetched,
  incompleteIngestionsFetchFailed,
  ingestionsStarted,
  ingestionsForgotten,
  ingestionStatusUpdated,
  backupProgressUpdated,
  backupFinished,
  ingestStartRequested,
  ingestStartSettled,
  addActiveFilterType,
  removeActiveFilterType,
  setFocusScoreFilterMenuOpen,
  setFirstPassPlusFilterMenuOpen,
  setPersonFilterMenuOpen,
  resetAllImagesViewed,
  imagesViewed,
  stackAllDuplicates,
  unstackAllDuplicates,
  expandDuplicateGroup,
  collapseDuplicateGroup,
  setKeySubjectHighlightVisible,
  setShootHighlightsMode,
  shootTypeAsked,
  projectShootTypeDetected,
  setProjectShootType,
  setPostCreateProjectAction,
} = projects.actions

function startRequest(state: ProjectsState) {
  state.isFetching = true
}

function failRequest(state: ProjectsState, { payload }: PayloadAction<{ error: ProjectError }>) {
  state.isFetching = false
  state.error = payload.error
}

function ui(state: ProjectsState, projectId: string): ProjectUiState {
  return (state.projectsUI[projectId] ??= {})
}

/** The entry of a project that was opened; an ingestion entry gives way to one. */
function openedProject(state: ProjectsState, projectId: string): OpenProject {
  const entry = state.openProjects[projectId]
  if (isProjectEntry(entry)) return entry
  return (state.openProjects[projectId] = { projectId, activeImageId: null, activeFilterTypes: [] })
}

function mergeIngestion(state: ProjectsState, ingestion: IncompleteIngestion) {
  state.incompleteIngestions[ingestion.id] = mergeIngestProgress(state.incompleteIngestions[ingestion.id], ingestion)
}
