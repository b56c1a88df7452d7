/*
 * Keeps the stored shoots in step with the engine through creation, renaming, scanning and shoot
 * types. Facts arrive by two routes, whole lists in `projectsFetched` and single reports in
 * `projectUpdatedFromEngine`, and both are merged into what is already stored. Fetching, renaming
 * and deleting set `isFetching` or `isDeleting`, and the matching failure action clears the mark
 * and stores the error. A scan's start time lies in `projectsUI`, where `projectScanStarted`
 * writes it, `projectsFetched` reads it and `projectScanEnded` removes it.
 */
import type { PayloadAction, SliceCaseReducers } from '@reduxjs/toolkit'
import type { ProjectCreation } from '../model/creation.ts'
import { discoveryError, mergeListedProject, mergeProjectProgress, type ProjectError } from '../model/progress.ts'
import { PROGRESS_COUNTERS, type Project, ProjectStatus } from '../model/project.ts'
import type { ProjectsState } from '../model/projectsState.ts'
import { failRequest, startRequest, starts, ui } from './shared.ts'

/**
 * How long after a scan's start a fetched list may still carry the status from before it.
 */
const SCAN_BEGINS_WITHIN_MS = 10_000

export const shootChanges = {
  fetchProjects: startRequest,
  projectsFetched: {
    reducer(state, { payload }: PayloadAction<{ projects: readonly Project[]; at: number }>) {
      state.isFetching = false
      // The record is built anew from the answer, so a stored project that the engine no longer
      // lists disappears.
      state.projects = Object.fromEntries(
        payload.projects.map(listed => {
          const stored = state.projects[listed.id]
          const project = mergeListedProject(stored, listed, payload.at)
          // The engine may not have begun a rescan that was just requested, so its old, complete status must not come
          // back. Later its answer counts, because the event that reported the scan may have been missed.
          const { scanStartedAt = 0 } = state.projectsUI[listed.id] ?? {}
          // If a rescan began at 50,000, an answer at 56,000 comes 6,000 ms later and the status
          // stays None; at 60,000 the difference is 10,000, which is not below the limit, and the
          // merged status stands. Without a recorded start, the default 0 makes the difference far
          // too large to match.
          if (stored?.status === ProjectStatus.None && payload.at - scanStartedAt < SCAN_BEGINS_WITHIN_MS)
            project.status = ProjectStatus.None
          return [listed.id, project]
        }),
      )
    },
    // The clock is read here because a reducer must give the same result whenever it is replayed.
    prepare: ({ projects }: { projects: readonly Project[] }) => ({ payload: { projects, at: Date.now() } }),
  },
  projectsFetchFailed: failRequest,

  /** The only way to create a project. If the folder already has a project, that one is opened. */
  createProjectFlow: starts<ProjectCreation>(),
  continueProjectCreation: starts<{ name: string; individualFileSelected?: boolean }>(),
  cancelProjectCreation: starts<void>(),
  /** The photographer begins a new project. All events about it carry its `projectCreationId`. */
  projectCreationStarted: starts<{ projectCreationId: string; trigger: 'button_click' | 'folder_drop' }>(),
  /** Sent when a new project shows its photographs. */
  projectImported: starts<{ project: Project }>(),
  /** Reports the time from the last assessed photograph to the end of the scan. */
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
    // Stored fields win over the payload's, so progress that was stored before this action is not
    // set back.
    state.projects[project.id] = { ...project, ...state.projects[project.id] }
    state.projectCreationFlowProjectId = project.id
  },
  projectCreateFailed(state, { payload }: PayloadAction<{ error: ProjectError }>) {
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
    // An omitted `notify` becomes true; because the payload is spread last, an explicit false
    // survives.
    prepare: (payload: { id: string; attributes: Partial<Pick<Project, 'name' | 'path'>>; notify?: boolean }) => ({
      payload: { notify: true, ...payload },
    }),
  },
  projectUpdated(state, { payload: { project } }: PayloadAction<{ project: Project; notify?: boolean }>) {
    state.isFetching = false
    const known = state.projects[project.id]
    // Only name and path are taken, so the status and counters in the answer cannot overwrite
    // newer progress. An unknown project is not added.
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
      { payload: { project, errors, at } }: PayloadAction<{ project: Project; errors?: readonly string[]; at: number }>,
    ) {
      const merged = mergeProjectProgress(state.projects[project.id], project, at)
      // A report without errors sets `scanProblem` to undefined and so clears the problem of an
      // earlier report.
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

  // -------------------------------------------------------------------------------------- scans
  startProjectScanRequest: starts<{ projectId: string; isRescan: boolean }>(),
  projectScanStarted(
    state,
    {
      payload: { projectId, available, scanStartedAt, isRescan },
    }: PayloadAction<{ projectId: string; available: string[]; scanStartedAt: number; isRescan: boolean }>,
  ) {
    // Stored before the early return, so that it is recorded for first scans and for projects that
    // are not in the state too.
    Object.assign(ui(state, projectId), { capabilitiesAvailableAtScanTime: available, scanStartedAt })
    const project = state.projects[projectId]
    if (!isRescan || !project) return
    for (const counter of PROGRESS_COUNTERS) delete project[counter]
    delete project.scanProblem
    // The bitwise AND keeps the Archived bit and drops the others, so a project without that bit
    // ends at 0.
    project.status &= ProjectStatus.Archived // until the engine unarchives it: the engine may refuse
  },
  projectScanEnded(state, { payload }: PayloadAction<{ projectId: string }>) {
    // Once the start is gone, `projectsFetched` no longer holds the status at None.
    delete state.projectsUI[payload.projectId]?.scanStartedAt
  },

  // -------------------------------------------------------------------------------------- shoot types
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
    // The confidence belonged to the detected type, so it must not stay beside a type that was set
    // here.
    delete project.shootTypeConfidence
  },
  setPostCreateProjectAction(state, { payload }: PayloadAction<string | null>) {
    state.postCreateProjectAction = payload
  },
} satisfies SliceCaseReducers<ProjectsState>
