import type { ProjectResource } from '../../platform/engine/contract.ts'
import { selectRankNewImages } from '../assessments/select/ranking.ts'
import { capabilitiesHeard } from '../clients/capabilities/resync.ts'
import { selectAvailableCapabilities } from '../clients/capabilities/state.ts'
import { quorrinBaseUrl } from '../clients/engine/address.ts'
import { readAssets } from '../clients/engine/assets.ts'
import { request } from '../clients/engine/request.ts'
import type { RequestError } from '../clients/engine/result.ts'
import { closeProject, openProjectReady, projectActivated, projectsDeleted } from '../core/actions.ts'
import { finishNow } from '../core/afterPaint.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appHistory } from '../core/appHistory.ts'
import { routes } from '../core/routes.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectToolbarFilterTypes } from '../filters/counts.ts'
import { forgetFirstUses } from '../filters/firstUse.ts'
import { selectCaptureTimeSortField } from '../filters/order.ts'
import { fetchImagesRequest, imagesFetched, imagesFetchFailed, viewRestored } from '../images/images.ts'
import { selectActiveImageId, selectImage } from '../images/select.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import {
  selectDefaultSortOrder,
  selectGeneratePreviewsActive,
  selectUseFolderNameAsProjectName,
} from '../preferences/select.ts'
import { normalizeProject } from '../projects/model/normalize.ts'
import { isProjectEntry } from '../projects/model/openProjects.ts'
import { type Project, ProjectStatus } from '../projects/model/project.ts'
import { selectActiveProjectId, selectProjectById } from '../projects/select.ts'
import {
  createProject,
  projectCreated,
  projectCreationFailed,
  projectScanEnded,
  projectScanStarted,
  projectsFetched,
  projectUpdated,
  projectUpdatedFromEngine,
  projectUpdateFailed,
  updateProject,
} from '../projects/state.ts'
import { showModal } from '../ui/modal/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { showImage } from '../viewer/moves.ts'
import { viewLeft } from './viewMemory.ts'

/** Reads the list of projects. Gives what went wrong, if anything. */
export async function fetchProjects(): Promise<RequestError | undefined> {
  const { data, error } = await request('listProjects', {})
  if (data) appStore.dispatch(projectsFetched({ projects: data.data.map(toProject) }))
  return error
}

/** Opens the project of a folder: the one there is, with all its ratings, else a new one. */
export async function openFolder(path: string): Promise<void> {
  const known = projectOfFolder(path)
  if (known) return openProject(known.id)
  const name = tessaryApi.fileHelper.path.basename(path) || path
  const generatePreviews = selectGeneratePreviewsActive(appStore.getState())
  appStore.dispatch(createProject({ name, path, generatePreviews }))
  const { data, error } = await request('createProject', {
    query: { _skip_disk_detect: true },
    body: {
      data: {
        id: crypto.randomUUID(),
        type: 'project',
        attributes: { name, path, generate_previews: generatePreviews },
      },
    },
  })
  if (error) {
    appStore.dispatch(projectCreationFailed({ error: { name: 'CREATION_FAILED', message: String(error.data) } }))
    toast.error({ messageId: 'toast.projects.createFailed' }, { survivesNavigation: true })
    return
  }
  const project = toProject(data.data)
  const former = selectActiveProjectId(appStore.getState())
  appStore.dispatch(projectCreated({ project }))
  void startProjectScan(project.id, { isRescan: false })
  await openProject(project.id)
  const state = appStore.getState()
  const isEmpty = !selectProjectById(state, project.id)
  if (isEmpty && former && !selectActiveProjectId(state)) return openProject(former)
  if (!selectUseFolderNameAsProjectName(state) && selectActiveProjectId(state) === project.id)
    appStore.dispatch(showModal({ type: 'rename-project', project }))
}

/** Gives whether the engine has taken the name. */
export async function renameProject(id: string, name: string): Promise<boolean> {
  appStore.dispatch(updateProject({ id, attributes: { name } }))
  const { data, error } = await request('updateProject', {
    params: { project: id },
    body: { data: { type: 'project', id, attributes: { name } } },
  })
  if (error) {
    appStore.dispatch(projectUpdateFailed({ error: { name: 'UPDATE_FAILED', message: String(error.data) } }))
    toast.error({ messageId: 'toast.projects.updateFailed' })
    return false
  }
  const project = toProject(data.data)
  appStore.dispatch(projectUpdated({ project }))
  toast.success({ messageId: 'toast.projects.updated' })
  return true
}

/** Looks for photographs that have come to the folder or left it. The view stays as it is until they are found. */
export async function rescanProject(id: string): Promise<void> {
  trackAnalyticsEvent({ topic: 'refresh_source_folder', data: { project_id: id } })
  forgetFirstUses(id)
  await startProjectScan(id, { isRescan: true })
  const { error } = await request('rescanProject', { params: { project: id } })
  if (error) scanRefused(id, 'toast.projects.refreshSourceFailed')
}

/** The photographs were moved, or have another name now. What was decided about them stays theirs. */
export async function changeProjectFolder(id: string, path: string): Promise<void> {
  trackAnalyticsEvent({ topic: 'change_source_folder', data: { project_id: id } })
  await startProjectScan(id, { isRescan: true })
  const { data, error } = await request('updateProject', {
    params: { project: id },
    body: { data: { type: 'project', id, attributes: { path } } },
  })
  if (error) scanRefused(id, 'toast.projects.changeSourceFailed')
  else appStore.dispatch(projectUpdatedFromEngine({ project: toProject(data.data) }))
}

function scanRefused(
  projectId: string,
  messageId: 'toast.projects.refreshSourceFailed' | 'toast.projects.changeSourceFailed',
): void {
  appStore.dispatch(projectScanEnded({ projectId }))
  toast.error({ messageId })
}

/** Notes with which abilities of the engine a project is scanned: what it can show depends on them. */
async function startProjectScan(projectId: string, { isRescan }: { isRescan: boolean }): Promise<void> {
  const scanStartedAt = Date.now()
  await capabilitiesHeard
  const available = selectAvailableCapabilities(appStore.getState())
  appStore.dispatch(projectScanStarted({ projectId, available, scanStartedAt, isRescan }))
}

/** The last one, under way or done. */
let opening: { id: string; done: Promise<void> } | undefined

/** Makes a project the open one and shows it as it was left: the image, the filters, the order. */
export function openProject(id: string): Promise<void> {
  const isActive = () => selectActiveProjectId(appStore.getState()) === id
  if (opening?.id === id && isActive()) {
    appHistory.replace(routes.projectOpenLoupeView)
    return opening.done
  }
  const mine = { id, done: Promise.resolve() }
  opening = mine
  mine.done = showAsLeft(id, () => opening === mine && isActive())
  return mine.done
}

async function showAsLeft(id: string, isWanted: () => boolean): Promise<void> {
  finishNow() // what follows the last key belongs to the project that is left
  appStore.dispatch(projectActivated({ id }))
  const entry = appStore.getState().projects.openProjects[id]
  const left = isProjectEntry(entry) ? entry : undefined
  const showImageLeft = () => {
    const state = appStore.getState()
    const image = left?.activeImageId ? selectImage(state, left.activeImageId) : undefined
    if (image && !selectActiveImageId(state)) showImage(image, 'adhoc')
  }
  if (left) appStore.dispatch(viewRestored(viewLeft(left)))
  showImageLeft() // back from the list of projects, its images are here still
  await discovered(id)
  if (selectProjectById(appStore.getState(), id)?.status === ProjectStatus.Failed) return dropEmptyProject(id)
  if (!isWanted()) return
  const isRead = await fetchImages(id)
  if (!isWanted()) return
  if (!isRead) {
    appStore.dispatch(closeProject({ id }))
    toast.error({ messageId: 'toast.projects.openFailed' }, { survivesNavigation: true })
    return
  }
  trackAnalyticsEvent(initialSortKeyEvent, id)
  showImageLeft() // before the filters: should they hide it, its neighbour takes its place
  const projectFilters = left?.filtersOpen ? left.filters : undefined
  const activeFilters = selectToolbarFilterTypes(appStore.getState())
  appStore.dispatch(openProjectReady({ id, activeFilters, projectFilters }))
}

/** The folder holds no photographs: the project that was made for it goes again. */
function dropEmptyProject(id: string): void {
  if (selectActiveProjectId(appStore.getState()) === id) appStore.dispatch(closeProject({ id }))
  appStore.dispatch(projectsDeleted({ ids: [id] }))
  void request('deleteProject', { params: { project: id } })
  toast.error({ messageId: 'projects.folderWithoutPhotos' }, { survivesNavigation: true })
}

let lastReading: Promise<boolean> | undefined

/**
 * Reads the images of a project anew. What the photographer decides meanwhile stays. Of several readings only the last
 * one is taken, which knows more than the others.
 */
export function fetchImages(projectId: string): Promise<boolean> {
  const askedAt = performance.now()
  appStore.dispatch(fetchImagesRequest({ projectId, showLoadingSpinner: true }))
  const reading: Promise<boolean> = readAssets(projectId).then(({ data, error }) => {
    if (lastReading && reading !== lastReading) return lastReading
    if (error) appStore.dispatch(imagesFetchFailed({ projectId, error }))
    else {
      const keep = (imageId: string, found: object) => unsavedEdits.keep(imageId, found, askedAt)
      appStore.dispatch(
        imagesFetched({ projectId, images: data, keep, rank: selectRankNewImages(appStore.getState()) }),
      )
    }
    return !error
  })
  lastReading = reading
  return reading
}

const timesKnown = { captureTimestamp: 'complete', pseudoCaptureIndex: 'heuristic', filename: 'none' }
const initialSortKeyEvent = (state: RootState, projectId: string) => ({
  topic: 'initial_sort_key',
  data: {
    sort_key: selectDefaultSortOrder(state) === 'filename' ? 'file_name' : 'capture_time',
    capture_time_sort_progress: timesKnown[selectCaptureTimeSortField(state)],
    project_id: projectId,
  },
})

export const toProject = (resource: ProjectResource): Project => normalizeProject(resource, quorrinBaseUrl)

function projectOfFolder(path: string): Project | undefined {
  return Object.values(appStore.getState().projects.projects).find(
    project => project.path === path && !(project.status & ProjectStatus.Failed),
  )
}

/** Until the engine has listed the folder, or failed at it. The store hears of it by events. */
function discovered(id: string): Promise<void> {
  const isDone = () => {
    const { projects, activeProjectId } = appStore.getState().projects
    return activeProjectId !== id || !!((projects[id]?.status ?? 0) & (ProjectStatus.Discovered | ProjectStatus.Failed))
  }
  return new Promise(done => {
    if (isDone()) return done()
    const stop = appStore.subscribe(() => {
      if (!isDone()) return
      stop()
      done()
    })
  })
}
