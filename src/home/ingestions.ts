import { ProjectStatus } from '../../platform/engine/contract.ts'
import { request } from '../clients/engine/request.ts'
import type { RequestError } from '../clients/engine/result.ts'
import { log, reportError } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectIncompleteIngestionsOfProject } from '../projects/select.ts'
import { fetchIncompleteIngestions, fetchProjects, incompleteIngestionsFetchFailed } from '../projects/state.ts'
import { tabManager } from '../projects/tabManager.ts'
import { toast } from '../ui/toasts/toast.ts'

/** Goes on with copies that were broken off. The engine's events tell how far they are. */
export async function resumeIngestion(projectId: string): Promise<void> {
  const { error } = await request('resumeIngest', { params: { ingest: projectId } })
  if (!error) return
  appStore.dispatch(incompleteIngestionsFetchFailed({ error: { name: 'RESUME_FAILED', message: String(error.data) } }))
  toast.error({ messageId: 'ingest.toast.failedToStart' })
}

/** Stops the copies into a project. One that was made for them goes too. Gives whether it went well. */
export async function deleteIngestion(projectId: string): Promise<boolean> {
  const error = await stopCopies(projectId)
  if (error) {
    log.error('An ingestion could not be deleted', { projectId, error })
    reportError(error)
    toast.error({ messageId: 'toast.projects.deleteIngestFailed' })
  } else tabManager.closeEntity('projectWithIngestions', projectId, { trigger: 'ingest_cancelled' })
  appStore.dispatch(fetchIncompleteIngestions())
  appStore.dispatch(fetchProjects())
  return !error
}

async function stopCopies(projectId: string): Promise<RequestError | undefined> {
  const ingestions = selectIncompleteIngestionsOfProject(appStore.getState(), projectId)
  const answers = await Promise.all(ingestions.map(({ id }) => request('deleteIngest', { params: { ingest: id } })))
  const failed = answers.find(({ error }) => error)
  if (failed) return failed.error
  const { data, error } = await request('listProjects', {})
  if (error) return error
  const project = data.data.find(({ id }) => id === projectId)
  // Photographs may have been added to a shoot that there was before, which is scanned anew just now.
  const { Discovered, Archived } = ProjectStatus
  const isNew = project && !(project.attributes.status & (Discovered | Archived)) && !project.attributes.asset_count
  return isNew ? (await request('deleteProject', { params: { project: projectId } })).error : undefined
}
