import { isAnyOf } from '@reduxjs/toolkit'
import type { RequestError } from '../../clients/engine/result.ts'
import { type AnalyticsEvent, trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { listen } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import { routes } from '../../core/routes.ts'
import { appStore, type RootState } from '../../core/store.ts'
import { hasAssessments, hasMetadataRead, selectAllImages } from '../../images/select.ts'
import { selectUseFolderNameAsProjectName } from '../../preferences/select.ts'
import {
  countProjectCreatedForShootType,
  currentProjectCreationId,
  noteCreatedProject,
  skipIngestSuggestionForMemoryCard,
} from '../../projects/creation.ts'
import type { ProjectCreation } from '../../projects/model/creation.ts'
import { discoveryError } from '../../projects/model/progress.ts'
import type { Project } from '../../projects/model/project.ts'
import type { TabMeta } from '../../projects/model/tabManager.ts'
import { createProjectOf, type Discovery, waitForProjectDiscovered } from '../../projects/requests.ts'
import { selectProjectById } from '../../projects/select.ts'
import {
  cancelProjectCreation,
  continueProjectCreation,
  createProjectFlow,
  deleteProjects,
  projectImported,
  updateProject,
} from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { SOURCE_PROBLEM_TEXTS } from '../model/sourceProblem.ts'
import { openDraftProject } from '../tabs/open.ts'
import { importingScreen } from './importingScreen.ts'
import { showProject } from './opening.ts'

/** The latest attempt to create a project from each folder. */
const tries = new Map<string, object>()
/**
 * Projects that now belong to a newer attempt, because their folder was dropped again after the first one was
 * cancelled.
 */
const reassignedProjects = new Set<string>()

const isAnswer = isAnyOf(continueProjectCreation, cancelProjectCreation)

/**
 * Creates a project from a folder and opens it. The photographer can leave at any time: the project is still created,
 * but the view does not change. Only closing its tab cancels it.
 */
export function creatingWorkflow(): void {
  listen({
    actionCreator: createProjectFlow,
    async effect({ payload: creation }, { condition, dispatch, take }) {
      const creationId = currentProjectCreationId
      const isOver = () => currentProjectCreationId !== creationId // later answers belong to another project
      const tab = tabManager.getActiveTab()
      // false if the photographer did not wait for a slow disk and opened another tab
      const isHere = () => tab?.type === 'draft' && tabManager.getActiveTab()?.id === tab.id
      let screen = importingScreen('fake', isHere)

      let isCancelled = false
      let made: string | undefined
      const self = {}
      tries.set(creation.path, self)
      const discard = () => {
        if (!made) return
        if (tries.get(creation.path) === self) dispatch(deleteProjects({ ids: [made], notify: false }))
        else reassignedProjects.add(made)
      }
      const cancelled = condition(action => cancelProjectCreation.match(action) && !isOver())
      const isThrough = () => {} // the tab was not closed
      cancelled.then(() => {
        isCancelled = true
        discard()
      }, isThrough)

      const { data, error } = await createProjectOf(creation)
      if (error) return isCancelled ? undefined : refused(creation, error, isHere())
      const { project, isKnown } = data
      const { id } = project
      if (isKnown && !reassignedProjects.delete(id)) {
        // all its photographs were gone, so it can only have a tab after its folder is read again
        const discovery = project.assetCount ? 'discovered' : await waitForProjectDiscovered(id)
        if (isCancelled) return
        if (discovery === 'gone' || discovery === 'stopped') return refused(creation, { data: discovery }, isHere())
        return showInTab(id, isHere(), { trigger: 'project_created' })
      }
      made = id
      if (isCancelled) return discard()

      const { waitForConfirmation = true, inAdvance } = creation
      let { name, individualFileSelected } = creation
      if (waitForConfirmation && !selectUseFolderNameAsProjectName(appStore.getState())) {
        if (inAdvance && isHere()) appHistory.replace(routes.newProjectName, inAdvance.formState)
        // a project whose page is left keeps the name of its folder
        const [answer] = await take(action => isAnswer(action) || createProjectFlow.match(action) || isOver())
        if (isOver() || !continueProjectCreation.match(answer)) return
        name = answer.payload.name
        individualFileSelected = answer.payload.individualFileSelected ?? individualFileSelected
        screen = importingScreen('fake', isHere)
      }

      screen.follow(id)
      const discovery = await waitForProjectDiscovered(id)
      // nobody is waiting for it, for example after signing out: then it still exists
      if (discovery === 'gone' && !isHere()) return
      const found = selectProjectById(appStore.getState(), id) ?? project
      if (discovery !== 'discovered') return notFound(found, discovery, isHere())
      if (name !== creation.name) dispatch(updateProject({ id, attributes: { name }, notify: false }))
      const shown = isHere() ? showProject(id) : undefined // prepares its first photograph behind the screen
      await screen.hasStood()
      countProjectCreatedForShootType()
      noteCreatedProject(id)
      showInTab(id, isHere(), { trigger: 'project_created', individualFileSelected })
      const isShown = (await shown) === 'shown' // both events need the images
      dispatch(projectImported({ project: found }))
      if (isShown) trackAnalyticsEvent(importEndedEvent, id, creationId)
    },
  })
}

/**
 * Shows the project in the tab where it was started. If the photographer has left that tab, it opens in the background
 * with an update mark.
 */
function showInTab(entityId: string, isHere: boolean, meta: TabMeta): void {
  const tab = { type: 'entity', entityType: 'project', entityId } as const
  const { tabs } = appStore.getState().tabBar
  const hasOne = tabs.some(other => other.entityType === 'project' && other.entityId === entityId)
  const begun = isHere && !hasOne ? tabManager.getActiveTab() : null
  if (begun?.type === 'draft') tabManager.replace(begun, tab, meta)
  else tabManager.open({ ...tab, activate: isHere }, meta)
  tabManager.notifyEntityHasUpdates('project', entityId)
}

function refused({ inAdvance }: ProjectCreation, error: RequestError, isHere: boolean): void {
  const isOnCard = error.status === 409 && inAdvance && !skipIngestSuggestionForMemoryCard.get()
  if (isOnCard && isHere) {
    appHistory.replace(routes.newProjectSuggestIngest, inAdvance.formState)
    return
  }
  toast.error({ messageId: 'toast.projects.createFailed' }, { survivesNavigation: true })
  const importError = { name: 'CREATION_FAILED', message: String(error.data) }
  if (isHere) openDraftProject({ trigger: 'project_creation_failed', importError })
}

/** Deletes a project whose folder could not be read, so that no incomplete one remains. */
function notFound({ id, scanProblem }: Project, discovery: Discovery, isHere: boolean): void {
  const isEmpty = discovery === 'failed'
  const { name } = discoveryError([scanProblem ?? '']) ?? {
    name: isEmpty ? 'UNSUPPORTED_FILETYPES' : 'DISCOVERY_FAILED',
  }
  const importError = { name, message: scanProblem ?? '' }
  const details = { projectId: id, errorName: importError.name, errorMessage: importError.message }
  log.error('Project import failed during discovery', details)
  trackAnalyticsEvent({
    topic: 'import_failed',
    data: { project_id: id, project_creation_id: currentProjectCreationId },
  })
  appStore.dispatch(deleteProjects({ ids: [id], notify: false }))
  if (!isEmpty) toast.error({ messageId: 'toast.projects.createFailed' }, { survivesNavigation: true })
  else if (!isHere)
    toast.error({ messageId: SOURCE_PROBLEM_TEXTS[name === 'UNREADABLE_FOLDER' ? 'unreadable' : 'nothingFound'] })
  if (isHere) openDraftProject({ trigger: 'project_discovery_failed', importError })
}

/** Returns a usage event with what is known about the photographs when they are first shown. */
export const importEndedEvent = (
  state: RootState,
  projectId: string,
  creationId: string | undefined,
): AnalyticsEvent => {
  const images = [...selectAllImages(state)]
  return {
    topic: 'project_import_teardown',
    data: {
      project_id: projectId,
      project_creation_id: creationId,
      project_image_count: images.length,
      image_count_metadata_complete: images.filter(hasMetadataRead).length,
      image_count_ml_complete: images.filter(hasAssessments).length,
    },
  }
}
