import { ProjectStatus } from '../../../platform/engine/contract.ts'
import { trackIngest } from '../../analytics/events/ingest.ts'
import { request } from '../../clients/engine/request.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { lastPathSegment } from '../../core/fileNames.ts'
import { listen, reportWorkflowError } from '../../core/listeners.ts'
import { observe, until } from '../../core/observe.ts'
import { type AppStore, appStore } from '../../core/store.ts'
import { renameCopied } from '../../ingest/renaming.ts'
import { stage } from '../../pictures/stage.ts'
import {
  countProjectCreatedForShootType,
  currentProjectCreationId,
  noteCreatedProject,
} from '../../projects/creation.ts'
import { type MergedIngestion, statusOfAll } from '../../projects/model/ingestions.ts'
import type { IncompleteIngestion } from '../../projects/model/project.ts'
import { readProjects, startProjectScan, waitForStage } from '../../projects/requests.ts'
import {
  selectCopiedProjectIds,
  selectIngestionProgressOfProject,
  selectIngestionsOfProject,
  selectIngestStartingSince,
  selectProjectById,
} from '../../projects/select.ts'
import { ingestionStatusUpdated, ingestionsForgotten, projectImported } from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { seedProjectPresets } from '../../styles/newProject.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { openShootInIngestTab } from '../ingestions.ts'
import { importEndedEvent } from './creating.ts'
import { showProject } from './opening.ts'

/** A progress page that only flashes up is worse than a short wait. */
const STANDS_MS = 1000

/** Opens a shoot when its last photograph has been copied, even if the page or the engine was restarted in between. */
export function ingestEndsWorkflow(store: AppStore): void {
  const ending = new Set<string>()
  observe(store, selectCopiedProjectIds, ids => {
    for (const id of ids) {
      if (ending.has(id)) continue
      ending.add(id)
      endCopies(id)
        .catch(reportWorkflowError)
        .finally(() => ending.delete(id))
    }
  })
  listen({
    actionCreator: ingestionStatusUpdated,
    effect({ payload: { projectId, status } }) {
      if (status === 'Copying') quickIngestReportedProjects.delete(projectId)
      else if (status === 'Interrupted') trackQuickIngestEnd(projectId, 'canceled')
    },
  })
}

/** Opens the shoot. If another card has been copied into it in the meantime, that one is handled too. */
async function endCopies(id: string): Promise<void> {
  do await openCopied(id)
  while (selectCopiedProjectIds(appStore.getState()).includes(id))
}

async function openCopied(id: string): Promise<void> {
  // the tab of the copy is only created after that
  await until(appStore, state => selectIngestStartingSince(state) === null || undefined)
  const copied = selectIngestionProgressOfProject(appStore.getState(), id)
  if (!copied) return
  const duration = copied.startedAt ? Math.max(0, Date.now() - copied.startedAt) : 0 // the clock may have been set back
  if (duration < STANDS_MS) await new Promise(done => setTimeout(done, STANDS_MS - duration))
  if (!selectProjectById(appStore.getState(), id)) await readProjects()

  const { projectName = '' } = copied
  const { MetadataRead, Discovered } = ProjectStatus
  const isAwaited = selectIngestionsOfProject(appStore.getState(), id).some(({ renameFiles }) => renameFiles)
  const isThere = await waitForStage(id, isAwaited ? MetadataRead : Discovered)
  const ingestions = selectIngestionsOfProject(appStore.getState(), id)
  if (statusOfAll(ingestions) !== 'Complete') return
  const isForExistingProject = ingestions.every(one => one.isForExistingProject)
  trackIngestEnd(copied, duration)
  if (!isThere) {
    tabManager.closeEntity('projectWithIngestions', id, { trigger: 'ingest_completed_project_undiscovered' })
    showUnreadablePhotographs(ingestions)
    return forget(ingestions)
  }
  const renamed = ingestions.findLast(({ renameFiles }) => renameFiles)
  if (renamed && !(await renameCopied(id, projectName, renamed.formula)))
    toast.error({ messageId: 'toast.projects.renameFailed' }, { survivesNavigation: true })
  void startProjectScan(id, { isRescan: false })
  if (!isForExistingProject) {
    countProjectCreatedForShootType()
    noteCreatedProject(id)
    seedProjectPresets(id)
  }

  const active = tabManager.getActiveTab()
  const isHere = active?.entityType === 'projectWithIngestions' && active.entityId === id
  const creationId = currentProjectCreationId // must be read now, because opening the shoot clears it
  // loads the images behind the progress page
  const isShown = isHere && (await showProject(id, { isChanged: true })) === 'shown'
  if (isShown) await firstPicture()
  openShootInIngestTab(id, { trigger: 'ingest_completed' })
  const project = selectProjectById(appStore.getState(), id)
  if (project && !isForExistingProject) appStore.dispatch(projectImported({ project }))
  if (isShown) trackAnalyticsEvent(importEndedEvent, id, creationId)
  showUnreadablePhotographs(ingestions)
  showSkippedPhotographs(ingestions)
  await forget(ingestions)
}

const LONGEST_WAIT_MS = 1500

/** Waits for the first picture, so that there is no empty screen between the progress page and the photographs. */
async function firstPicture(): Promise<void> {
  const latest = performance.now() + LONGEST_WAIT_MS
  while ((!stage.loaded || stage.isAwaiting) && performance.now() < latest)
    await new Promise(done => setTimeout(done, 20))
}

/**
 * Deletes finished copies in the engine. It keeps them until now, so that a shoot still gets its new names if the page
 * was closed.
 */
async function forget(ingestions: readonly IncompleteIngestion[]): Promise<void> {
  const ids = ingestions.map(({ id }) => id)
  await Promise.all(ids.map(ingest => request('deleteIncompleteIngestion', { params: { ingest } })))
  appStore.dispatch(ingestionsForgotten(ids))
}

const NAMED = 10

/** Reports photographs that could not be read from the card, even at the second attempt. */
function showUnreadablePhotographs(ingestions: readonly IncompleteIngestion[]): void {
  const missing = ingestions.flatMap(({ unreadable = [] }) => unreadable)
  if (!missing.length) return
  const names = missing.slice(0, NAMED).map(lastPathSegment).join(', ') + (missing.length > NAMED ? ' …' : '')
  const values = { count: missing.length, names }
  toast.error({ messageId: 'ingest.toast.unreadable', values }, { survivesNavigation: true, persistent: true })
}

/**
 * Reports photographs that were already there. Otherwise the photographer would look for them when 120 are copied and
 * only 60 appear.
 */
function showSkippedPhotographs(ingestions: readonly IncompleteIngestion[]): void {
  const sum = (countOf: (one: IncompleteIngestion) => number | undefined) =>
    ingestions.reduce((all, one) => all + (countOf(one) ?? 0), 0)
  const count = sum(({ assetsThere }) => assetsThere)
  const values = { count, total: sum(({ totalAssetCount }) => totalAssetCount) }
  if (count)
    toast.info({ messageId: 'ingest.toast.alreadyThere', values }, { survivesNavigation: true, duration: 10_000 })
}

// ---------------------------------------------------------------------------------------- usage events

const backupsOf = ({ backupDestinationCount, backupDestinationDriveTypes, ingestSizeBytes }: MergedIngestion) => ({
  backup_configured: backupDestinationCount === undefined ? undefined : backupDestinationCount > 0,
  backup_destination_count: backupDestinationCount,
  backup_destination_drive_types: backupDestinationDriveTypes,
  ingest_size_bytes: ingestSizeBytes,
})

function trackIngestEnd(copied: MergedIngestion, duration_ms: number): void {
  trackIngest('ingestion_finished', {
    duration_ms,
    image_count: copied.totalAssetCount ?? 0,
    project_creation_id: currentProjectCreationId ?? '',
    project_id: copied.projectId,
    trigger: 'task_completion',
    ...backupsOf(copied),
  })
  trackQuickIngestEnd(copied.projectId, 'success', duration_ms)
}

/** Projects whose end has been reported, until another card is copied into them. */
const quickIngestReportedProjects = new Set<string>()

function trackQuickIngestEnd(projectId: string, result: 'success' | 'canceled', duration?: number): void {
  const copied = selectIngestionProgressOfProject(appStore.getState(), projectId)
  if (!copied?.quickIngest || quickIngestReportedProjects.has(projectId)) return
  quickIngestReportedProjects.add(projectId)
  const { modalId: modal_id, cardName: card_name } = copied.quickIngest
  trackIngest('quick_ingest_copy_create_finished', {
    modal_id,
    card_name,
    result,
    duration_ms: duration ?? (copied.startedAt ? Date.now() - copied.startedAt : 0),
    project_id: projectId,
    photos_copied_count: copied.assetsProcessed ?? 0,
    ...backupsOf(copied),
  })
}
