import { type AssetsDocument, SCAN_PROBLEMS } from '../../platform/engine/contract.ts'
import { importErrorEvent, metadataReadingCompletedEvent } from '../analytics/events/scans.ts'
import { readAssets } from '../clients/engine/assets.ts'
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { stripDashes } from '../core/ids.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectAllImages } from '../images/select.ts'
import { normalizeProject } from '../projects/model/normalize.ts'
import { isCloudProject, isProjectProcessed, type Project } from '../projects/model/project.ts'
import { selectProjectById } from '../projects/select.ts'
import { projectShootTypeDetected, projectUpdatedFromEngine } from '../projects/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { readImages } from '../viewer/readImages.ts'
import { imageUpdates } from '../viewer/workflows/engineFindings.ts'
import { askForShootType } from './shootTypePrompt.ts'

/** Handles the engine's events about projects. */
export const projectEvents: EngineEventHandlers = {
  project_status_changed({ data, meta }) {
    const errors = meta?.errors?.map(({ title }) => title)
    const project = normalizeProject(data)
    if (errors?.length) {
      log.warn('Project status changed with errors from SSE', { projectId: data.id, errors, rawMeta: meta })
      trackAnalyticsEvent(importErrorEvent(project.id, errors[0]!))
    }
    appStore.dispatch(projectUpdatedFromEngine({ project, errors }))
    showScanProblem(project, errors?.[0])
    if (isCloudProject(project) && isProjectProcessed(project)) void readFromCloud(project.id)
  },
  project_shoot_type_classified({ data }) {
    const { id, shootType, shootTypeConfidence } = normalizeProject(data)
    if (!shootType) return
    appStore.dispatch(projectShootTypeDetected({ projectId: id, shootType, shootTypeConfidence }))
    askForShootType(id)
  },
  project_files_changed({ data: { id, attributes } }) {
    const { name = '' } = selectProjectById(appStore.getState(), stripDashes(id)) ?? {}
    const values = { count: attributes.count, name }
    toast.error({ messageId: 'projects.filesChanged', values }, { id: `files-changed-${id}`, duration: 10_000 })
  },
  async project_metadata_read({ data, meta }) {
    const id = stripDashes(data.id)
    const tell = (answer: AssetsDocument) =>
      trackAnalyticsEvent(() => metadataReadingCompletedEvent(id, meta?.processing_time_ms, answer.data))
    const { projectId, images, imagesLoading } = appStore.getState().images
    const wasShown = images.ids.length > 0
    if (id !== projectId || !(wasShown || imagesLoading)) {
      const { data: answer } = await readAssets(id)
      return answer && tell(answer)
    }
    const isRead = await readImages(id, tell)
    if (isRead && wasShown && appStore.getState().projects.activeProjectId === id)
      toast.info({ messageId: 'projects.toast.metadataScanningFinished' }, { id: 'metadata-scanned' })
  },
}

/** Reads all images again, because no event reports single images. */
async function readFromCloud(projectId: string): Promise<void> {
  if (projectId !== appStore.getState().images.projectId) return
  if (!(await readImages(projectId)))
    return log.error('Failed to re-fetch assets for completed cloud project', { projectId })
  for (const { id, resolutionKey } of selectAllImages(appStore.getState()))
    if (resolutionKey < 2) imageUpdates.queue({ id, attributesToUpdate: { resolutionKey: 2 } })
}

const { diskFull, folderAway, nothingFound, unreadable } = SCAN_PROBLEMS
const problemsShownElsewhere = [folderAway, nothingFound, unreadable] as string[]

/**
 * Tells the photographer why a scan has stopped. A missing folder is no error: the scan continues by itself when the
 * folder is back.
 */
function showScanProblem({ id, name }: Project, problem: string | undefined): void {
  // short, because it covers a photograph
  const options = { id: `scan-problem-${id}`, duration: 10_000, survivesNavigation: true }
  if (problem === diskFull) toast.error({ messageId: 'projects.scan.diskFull' }, options)
  else if (problem && !problemsShownElsewhere.includes(problem))
    toast.error({ messageId: 'projects.scan.stopped', values: { name } }, options)
  else toast.clearToast(options.id)
}
