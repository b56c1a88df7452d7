import { selectAvailableCapabilities } from '../clients/capabilities/state.ts'
import { capabilitiesKnown } from '../clients/capabilities/workflows.ts'
import { request } from '../clients/engine/request.ts'
import type { RequestError, RequestResult } from '../clients/engine/result.ts'
import { stripDashes } from '../core/ids.ts'
import { until } from '../core/observe.ts'
import { appStore } from '../core/store.ts'
import type { ProjectCreation } from './model/creation.ts'
import { normalizeIncompleteIngestion, normalizeProject } from './model/normalize.ts'
import { isDiscoveryOver, isFolderEmpty, type Project, ProjectStatus } from './model/project.ts'
import {
  createProject,
  incompleteIngestionsFetched,
  incompleteIngestionsFetchFailed,
  projectCreated,
  projectCreateFailed,
  projectScanStarted,
  projectsFetched,
  projectsFetchFailed,
  projectUpdated,
  projectUpdatedFromEngine,
  projectUpdateFailed,
} from './state.ts'

/** Reads the list of projects. Returns the error, if any. */
export async function readProjects(): Promise<RequestError | undefined> {
  const { data, error } = await request('getProjects', {})
  if (error) appStore.dispatch(projectsFetchFailed({ error: asProjectError('FETCH_FAILED', error) }))
  else appStore.dispatch(projectsFetched({ projects: data.data.map(normalizeProject) }))
  return error
}

/** Reads the unfinished copies from cards. */
export async function readIncompleteIngestions(): Promise<void> {
  const { data, error } = await request('getIncompleteIngestions', {})
  appStore.dispatch(
    error
      ? incompleteIngestionsFetchFailed({ error: asProjectError('FETCH_FAILED', error) })
      : incompleteIngestionsFetched({ incompleteIngestions: data.data.map(normalizeIncompleteIngestion) }),
  )
}

interface ProjectOfFolder {
  project: Project
  /** Whether the shoot already existed, with all its ratings. Its folder may have a new name or place. */
  isKnown: boolean
}

/** Creates a project for a folder, or finds the existing one, and records that its scan starts. */
export async function createProjectOf(creation: ProjectCreation): Promise<RequestResult<ProjectOfFolder>> {
  const { name, path, generatePreviews, skipIngestSuggestion = false, projectType } = creation
  appStore.dispatch(createProject({ name, path, generatePreviews, skipIngestSuggestion, projectType }))
  const attributes = { name, path, generate_previews: generatePreviews, project_type: projectType }
  const id = crypto.randomUUID()
  const before = appStore.getState().projects.projects
  const { data, error } = await request('createProject', {
    query: { _skip_disk_detect: skipIngestSuggestion },
    body: { data: { id, type: 'project', attributes } },
  })
  if (error) {
    appStore.dispatch(projectCreateFailed({ error: asProjectError('CREATION_FAILED', error) }))
    return { error }
  }
  const answered = normalizeProject(data.data)
  // The engine notices at once that a folder is empty, and reports it only once. That event may have arrived before
  // this answer.
  const stored = appStore.getState().projects.projects[answered.id]
  const isEmpty = stored && stored !== before[answered.id] && isFolderEmpty(stored)
  const project = isEmpty ? stored : answered
  const isKnown = stripDashes(project.id) !== stripDashes(id)
  if (isKnown) appStore.dispatch(projectUpdatedFromEngine({ project }))
  else appStore.dispatch(projectCreated({ project }))
  if (project.status === ProjectStatus.None) void startProjectScan(project.id, { isRescan: isKnown })
  return { data: { project, isKnown } }
}

interface ProjectUpdate {
  id: string
  attributes: Partial<Pick<Project, 'name' | 'path'>>
  /** Whether to tell the photographer when it is done. */
  notify?: boolean
}
/** Changes the name or path of a project. Returns the error, if any. */
export async function updateProjectAttributes({
  id,
  attributes,
  notify,
}: ProjectUpdate): Promise<RequestError | undefined> {
  const { data, error } = await request('updateProject', {
    params: { project: id },
    body: { data: { type: 'project', id, attributes } },
  })
  if (error) appStore.dispatch(projectUpdateFailed({ error: asProjectError('UPDATE_FAILED', error) }))
  else appStore.dispatch(projectUpdated({ project: normalizeProject(data.data), notify }))
  return error
}

/** Records which capabilities the engine has when it scans a project: they decide what the project can show. */
export async function startProjectScan(projectId: string, { isRescan }: { isRescan: boolean }): Promise<void> {
  const scanStartedAt = Date.now()
  await capabilitiesKnown
  const available = selectAvailableCapabilities(appStore.getState())
  appStore.dispatch(projectScanStarted({ projectId, available, scanStartedAt, isRescan }))
}

export type Discovery =
  | 'discovered'
  /** The folder holds no photographs. */
  | 'failed'
  /** The scan has stopped. The project's `scanProblem` says why. */
  | 'stopped'
  /** The project no longer exists. */
  | 'gone'

/** Waits until the engine has listed the folder, or has given up. */
export function waitForProjectDiscovered(projectId: string): Promise<Discovery> {
  return until(appStore, ({ projects }) => {
    const project = projects.projects[projectId]
    if (!project) return 'gone'
    if (project.status & ProjectStatus.Failed) return 'failed'
    if (isDiscoveryOver(project)) return 'discovered'
    return project.scanProblem === undefined ? undefined : 'stopped'
  })
}

/**
 * Waits until a stage of the scan is over, even if the scan stops in between. Returns false if the folder holds no
 * photographs or the project is gone.
 */
export function waitForStage(projectId: string, stage: number): Promise<boolean> {
  return until(appStore, ({ projects }) => {
    const { status = ProjectStatus.Failed } = projects.projects[projectId] ?? {}
    if (status & ProjectStatus.Failed) return false
    return status & stage ? true : undefined
  })
}

export const asProjectError = (name: string, { data }: RequestError) => ({ name, message: String(data) })
