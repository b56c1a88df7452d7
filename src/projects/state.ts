/*
 * Combines the project reducers of three subjects into one slice and exports their actions.
 * Actions defined outside the slice, such as those for activating, closing and deleting, are
 * answered in `extraReducers`. The reducers work on Immer drafts, so assigning and deleting in
 * place is how they produce the next state. A project is spread over several records keyed by its
 * id, which have to be cleared together when it is deleted.
 */
import { createSlice } from '@reduxjs/toolkit'
import { closeProject, imagesDeleted, openProjectReady, projectActivated, projectsDeleted } from '../core/actions.ts'
import { dropId } from '../core/idMap.ts'
import { choiceChanges } from './changes/choices.ts'
import { ingestionChanges } from './changes/ingestions.ts'
import { shootChanges } from './changes/shoots.ts'
import { isProjectEntry } from './model/openProjects.ts'
import { type ProjectsState, projectsInitialState } from './model/projectsState.ts'

declare module '../core/store.ts' {
  // Declaration merging adds the slice to `RootState`, so the store's module need not name it.
  interface RootState {
    projects: ProjectsState
  }
}

/** All project data is one slice because it is stored as one record. `changes` holds its reducers by subject. */
export const projects = createSlice({
  name: 'projects',
  initialState: projectsInitialState,
  reducers: { ...shootChanges, ...ingestionChanges, ...choiceChanges },
  extraReducers: builder =>
    builder
      .addCase(projectActivated, (state, { payload }) => {
        state.activeProjectId = payload.id
      })
      .addCase(closeProject, state => {
        state.activeProjectId = null
      })
      .addCase(openProjectReady, (state, { payload: { id, activeFilters } }) => {
        // A project that was opened before keeps its filters and active image. An entry of another
        // kind does not count as open and is overwritten below.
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
          // Otherwise the active id would name a project that no longer has a record.
          if (state.activeProjectId === id) state.activeProjectId = null
        }
        // Ingestions are keyed by their own ids, so those of a deleted project are found by
        // `projectId`. `Object.values` makes an array first, so deleting during the loop skips
        // none.
        for (const { id, projectId } of Object.values(state.incompleteIngestions))
          if (payload.ids.includes(projectId)) delete state.incompleteIngestions[id]
      })
      .addCase(imagesDeleted, (state, { payload: { activeProjectId, assetIds } }) => {
        const project = state.projects[activeProjectId]
        // The set counts a repeated id once: with `i1` given twice, 10 becomes 9.
        if (project) project.assetCount -= new Set(assetIds).size
        const seen = state.projectsUI[activeProjectId]
        // Without a record of viewed images, the ids are dropped from a temporary object and the
        // state stays as it is.
        for (const id of assetIds) dropId(seen?.imageIdsViewed ?? {}, id)
      }),
})

/**
 * The names are the keys of the merged change objects, so a new reducer there has to be listed
 * here before other modules can import its action by name.
 */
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
  projectCreateFailed,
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
  backupsForgotten,
  setIngestStarting,
  clearIngestStarting,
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
