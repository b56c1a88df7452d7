/*
 * Lets the engine read a project's folder again, in place or at a new path, and brings the
 * photographer back to where they were. Both listeners pass `rescanFolder` a callback with their
 * own request; it closes the project, shows the importing screen, sends the request, waits for
 * discovery and opens the project again. A failure comes back as the return value, so the caller
 * reports it after the view has been dealt with.
 */
import { projectCreationOrdinal } from '../../analytics/projectContext.ts'
import { request } from '../../clients/engine/request.ts'
import type { RequestError } from '../../clients/engine/result.ts'
import { closeProject } from '../../core/actions.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { listen } from '../../core/listeners.ts'
import { isProjectViewRoute, routes, viewRoute } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { forgetFirstUses } from '../../filters/firstUse.ts'
import { selectActiveImageId, selectImage, selectOrderedImageIds, selectSelectedImageIds } from '../../images/select.ts'
import { setSelectedImageIds } from '../../images/viewer.ts'
import { selectDefaultView } from '../../preferences/select.ts'
import {
  readProjects,
  startProjectScan,
  updateProjectAttributes,
  waitForProjectDiscovered,
} from '../../projects/requests.ts'
import { selectActiveProject, selectProjectById, selectProjectPath } from '../../projects/select.ts'
import { changeProjectSource, projectScanEnded, rescanProject, setProjectAssetCount } from '../../projects/state.ts'
import type { MessageId } from '../../ui/locales/messages.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { folderQuestion } from '../folderQuestion.ts'
import { SOURCE_PROBLEM_TEXTS, sourceProblem } from '../model/sourceProblem.ts'
import { openDraftProject } from '../tabs/open.ts'
import { type ImportType, importingScreen } from './importingScreen.ts'
import { showProject } from './opening.ts'

/** Handles a folder whose photographs have changed, or that has been moved. Ratings and other decisions are kept. */
export function changingSourceWorkflow(): void {
  listen({
    actionCreator: rescanProject,
    async effect({ payload: { id } }) {
      trackAnalyticsEvent({ topic: 'refresh_source_folder', data: { project_id: id, ...projectCreationOrdinal(id) } })
      forgetFirstUses(id)
      const error = await rescanFolder(
        id,
        'fake',
        async () => (await request('rescanProject', { params: { project: id } })).error,
      )
      if (!error) return
      const { name, path } = selectProjectById(appStore.getState(), id) ?? {}
      // When the folder belongs to another shoot, a note replaces the error and the folder goes
      // through the creation of a draft. If the name or path is not known, the ordinary message is
      // shown.
      if (sourceProblem(error) === 'otherShoot' && name && path) {
        toast.info({ messageId: 'projects.folderTakenOver', values: { name } }, { survivesNavigation: true })
        openDraftProject({ trigger: 'refresh_source_folder', filePaths: [path] })
      } else showSourceError(error, 'toast.projects.refreshSourceFailed')
    },
  })
  listen({
    actionCreator: changeProjectSource,
    async effect({ payload: { id } }) {
      const path = await folderQuestion.ask?.()
      // A missing answer or an unchanged path ends here, before the event is sent and the project
      // is closed.
      if (!path || path === selectProjectPath(appStore.getState(), id)) return
      trackAnalyticsEvent({ topic: 'change_source_folder', data: { project_id: id, ...projectCreationOrdinal(id) } })
      const error = await rescanFolder(id, 'reImport', () =>
        updateProjectAttributes({ id, attributes: { path }, notify: false }),
      )
      if (error) showSourceError(error, 'toast.projects.changeSourceFailed')
    },
  })
}

function showSourceError(error: RequestError, otherwise: MessageId): void {
  // A recognised source problem has its own text; other errors get the text that the caller
  // passes.
  const problem = sourceProblem(error)
  toast.error({ messageId: problem ? SOURCE_PROBLEM_TEXTS[problem] : otherwise }, { survivesNavigation: true })
}

/**
 * Reads the folder again. Afterwards the photographer returns to the same photograph, unless another view was opened.
 */
async function rescanFolder(
  id: string,
  importType: ImportType,
  ask: () => Promise<RequestError | undefined>,
): Promise<RequestError | undefined> {
  const isHere = () => selectActiveProject(appStore.getState())?.id === id
  // True while the photographer still looks at the importing screen of this project. It is checked
  // before each navigation, so that a view opened in the meantime stays.
  const isWaiting = () => isHere() && selectRoute(appStore.getState()) === routes.importing
  // Route and selection must be read before the project is closed and the importing screen takes
  // over.
  const route = selectRoute(appStore.getState())
  const selected = selectSelectedImageIds(appStore.getState())
  if (isHere()) appStore.dispatch(closeProject({ id }))
  const screen = importingScreen(importType, isHere)
  screen.follow(id)

  await startProjectScan(id, { isRescan: true })
  const error = await ask()
  // After a refusal there is no discovery to wait for, so the scan begun above is ended here and
  // the projects are read again.
  if (error) {
    appStore.dispatch(projectScanEnded({ projectId: id }))
    await readProjects()
  } else await waitForProjectDiscovered(id)

  // The error is returned even if the photographer has left, so that the caller can still report
  // it.
  if (!isWaiting()) return error
  const isShown = (await showProject(id, { isChanged: true })) === 'shown'
  const assetCount = selectOrderedImageIds(appStore.getState()).length
  if (isShown) restoreSelection(selected)
  // After a failed request only the selection comes back: no count is stored, and the screen is
  // not kept standing.
  if (isShown && !error) {
    appStore.dispatch(setProjectAssetCount({ projectId: id, assetCount }))
    await screen.hasStood(assetCount)
  }
  // The waits above leave time to go elsewhere, hence the second check. A starting route that is
  // not a project view is replaced by the default view.
  if (isWaiting())
    appHistory.replace(isProjectViewRoute(route) ? route : viewRoute(selectDefaultView(appStore.getState())))
  return error
}

/**
 * Restores the selection, without photographs that are gone, if it still includes the active photograph and at least
 * one more.
 */
function restoreSelection(ids: readonly string[]): void {
  const state = appStore.getState()
  // With a, b and c selected, b gone and c active, a and c are selected again. If only c remains,
  // nothing is dispatched.
  const value = ids.filter(id => selectImage(state, id))
  if (value.length > 1 && value.includes(selectActiveImageId(state)!)) appStore.dispatch(setSelectedImageIds({ value }))
}
