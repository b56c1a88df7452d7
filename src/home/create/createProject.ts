import { projectDriveInfoEvent } from '../../analytics/events/drives.ts'
import { request } from '../../clients/engine/request.ts'
import { isFeatureEnabled } from '../../clients/flags/flags.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { AnalyticsTopic } from '../../core/analyticsTopics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { log } from '../../core/log.ts'
import { routes } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import { runIngest } from '../../ingest/running.tsx'
import { selectGeneratePreviewsActive, selectUseFolderNameAsProjectName } from '../../preferences/select.ts'
import {
  currentProjectCreationId,
  isProjectCreationGivenUp,
  shootTypeProjectsCreated,
  shootTypeProjectsSinceLastAsked,
  skipIngestSuggestionForMemoryCard,
} from '../../projects/creation.ts'
import type { CreateProjectParams, IngestPayload, ProjectCreation } from '../../projects/model/creation.ts'
import { continueProjectCreation, createProjectFlow } from '../../projects/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { chosenFolder } from '../model/chosenFolder.ts'
import { offerPresetTraining } from '../offerPresetTraining.ts'

/**
 * Creates a project from what was chosen or dropped: a folder, or photographs from one folder. Returns false if that is
 * not possible; the photographer has then been told why.
 */
export async function createProjectFromDrop(
  paths: readonly string[],
  params: CreateProjectParams,
  replace = false,
): Promise<boolean> {
  if (!paths.length) return false
  const creationId = currentProjectCreationId
  const files = await tessaryApi.fileSystem.getFilesAmong(paths)
  if (isProjectCreationGivenUp(creationId)) return true
  const chosen = chosenFolder(paths, files, tessaryApi.fileHelper.path.dirname)
  if (!chosen) {
    trackSourceSelection('error_files_span_multiple_folders')
    toast.error({ messageId: 'newProject.error.imagesFromOneFolder' }, { survivesNavigation: true })
    return false
  }
  const { folder: path, individualFileSelected } = chosen
  trackSourceSelection(individualFileSelected ? 'files' : 'folder')
  void trackProjectDrive(path)
  const name = tessaryApi.fileHelper.path.basename(path) || path
  createProject({ ...params, path, name, individualFileSelected }, replace)
  return true
}

/** Creates the project while the photographer types its name, if it needs one. */
function createProject(params: CreateProjectParams, replace: boolean): void {
  if (selectUseFolderNameAsProjectName(appStore.getState())) createProjectWithShootTypePrompt(params)
  else startCreation(params, { inAdvance: { replace, formState: params } })
}

const ASK_FROM_PROJECT = 16
const ASK_AFTER_PROJECTS = 15

/** Asks photographers now and then about the type of a shoot, unless the engine can detect it. */
export function createProjectWithShootTypePrompt(params: CreateProjectParams): void {
  const isDue =
    !isFeatureEnabled('shootTypeDetection') &&
    shootTypeProjectsCreated.get() >= ASK_FROM_PROJECT &&
    shootTypeProjectsSinceLastAsked.get() >= ASK_AFTER_PROJECTS
  if (isDue) {
    shootTypeProjectsSinceLastAsked.set(0)
    appHistory.push(routes.newProjectShootType, params)
  } else createProjectFromFolder(params)
}

/**
 * Copies photographs from cards into a new project. Returns the result, unless the photographer is asked for a name
 * first.
 */
export async function createProjectFromCards(ingestPayload: IngestPayload, name: string) {
  const params = { ingestPayload, name }
  if (selectUseFolderNameAsProjectName(appStore.getState())) return await copyIntoProject(params)
  appHistory.push(routes.newProjectName, params)
}

export const copyIntoProject = ({ ingestPayload, name }: { ingestPayload: IngestPayload; name: string }) =>
  runIngest(ingestPayload, { projectName: name, generatePreviews: selectGeneratePreviewsActive(appStore.getState()) })

/** Creates the project once all its properties are known, or continues with the one that waits for its name. */
export function createProjectFromFolder(params: CreateProjectParams): void {
  const { name, path, startedInAdvance, individualFileSelected = false } = params
  if (name && path) offerPresetTraining(path)
  if (startedInAdvance && name) appStore.dispatch(continueProjectCreation({ name, individualFileSelected }))
  else startCreation(params, { waitForConfirmation: false, inAdvance: { formState: params } })
}

function startCreation(params: CreateProjectParams, how: Pick<ProjectCreation, 'waitForConfirmation' | 'inAdvance'>) {
  const { name, path, individualFileSelected, skipIngestionSuggestionOnce, projectType } = params
  if (!name || !path) return log.error('Failed to create project with params:', params)
  appStore.dispatch(
    createProjectFlow({
      name,
      path,
      individualFileSelected,
      projectType,
      generatePreviews: selectGeneratePreviewsActive(appStore.getState()),
      skipIngestSuggestion: skipIngestionSuggestionOnce || skipIngestSuggestionForMemoryCard.get(),
      ...how,
    }),
  )
}

/** Sends a usage event about the current project creation. */
export function trackProjectCreation(topic: AnalyticsTopic, data: Record<string, unknown> = {}): void {
  if (currentProjectCreationId)
    trackAnalyticsEvent({ topic, data: { ...data, project_creation_id: currentProjectCreationId } })
}
export const trackAddAssets = (add_type: string) =>
  trackProjectCreation('project_creation_add_assets', { add_type, trigger: 'menu_click' })
export const trackSourceSelection = (selection: string) =>
  trackProjectCreation('link_new_source_selection', { selection })

async function trackProjectDrive(path: string): Promise<void> {
  const { data } = await request('listDrives', { query: { _path: path } })
  const drive = [data?.data].flat()[0]?.attributes
  if (!drive) return
  trackAnalyticsEvent(projectDriveInfoEvent(appStore.getState(), drive))
}
