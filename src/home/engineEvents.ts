import { SCAN_PROBLEMS } from '../../platform/engine/contract.ts'
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { stripDashes } from '../core/ids.ts'
import { appStore } from '../core/store.ts'
import { normalizeIngestion } from '../projects/model/normalize.ts'
import type { Project } from '../projects/model/project.ts'
import { toProject } from '../projects/requests.ts'
import { ingestionStatusUpdated, projectShootTypeDetected, projectUpdatedFromEngine } from '../projects/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { readImages } from './readImages.ts'
import { askForShootType } from './shootTypePrompt.ts'

/** What the engine reports about projects. */
export const projectEvents: EngineEventHandlers = {
  project_status_changed({ data, meta }) {
    const errors = meta?.errors?.map(({ title }) => title)
    if (errors?.length) tessaryApi.log.warn('Project status changed with errors', { projectId: data.id, errors })
    const project = toProject(data)
    appStore.dispatch(projectUpdatedFromEngine({ project, errors }))
    tellProblem(project, errors?.[0])
  },
  project_shoot_type_classified({ data }) {
    const { id, shootType, shootTypeConfidence } = toProject(data)
    if (!shootType) return
    appStore.dispatch(projectShootTypeDetected({ projectId: id, shootType, shootTypeConfidence }))
    askForShootType(id)
  },
  ingest_status_changed: ({ data }) => void appStore.dispatch(ingestionStatusUpdated(normalizeIngestion(data))),
  async project_metadata_read({ data }) {
    const id = stripDashes(data.id)
    const { projectId, images, imagesLoading } = appStore.getState().images
    const wasShown = images.ids.length > 0
    if (id !== projectId || !(wasShown || imagesLoading)) return
    const isRead = await readImages(id)
    if (isRead && wasShown && appStore.getState().projects.activeProjectId === id)
      toast.info({ messageId: 'projects.toast.metadataScanningFinished' }, { id: 'metadata-scanned' })
  },
}

const { diskFull, folderAway, nothingFound } = SCAN_PROBLEMS

/** Why a scan stands still. A folder that is away is no fault: the scan goes on by itself when it is back. */
function tellProblem({ id, name }: Project, problem: string | undefined): void {
  const options = { id: `scan-problem-${id}`, duration: 10_000, survivesNavigation: true } // it covers a photograph
  if (problem === diskFull) toast.error({ messageId: 'projects.scan.diskFull' }, options)
  else if (problem && problem !== folderAway && problem !== nothingFound)
    toast.error({ messageId: 'projects.scan.stopped', values: { name } }, options)
  else toast.clearToast(options.id)
}
