/*
 * Defines what happens when tabs of shoots, ingestions and drafts are opened, replaced, focused or
 * closed. Project tabs open and close their project in the store, ingestion tabs show a progress
 * page, and a draft starts the creation of a project and picks the page for it. The shared
 * `chosenProfile` carries a preset from the draft to the project: beginProject sets it, the tab
 * that follows the draft applies it, and leaving or closing the draft clears it.
 */
import { closeProject } from '../../core/actions.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { log } from '../../core/log.ts'
import { routes } from '../../core/routes.ts'
import { appStore } from '../../core/store.ts'
import {
  currentProjectCreationId,
  giveUpProjectCreation,
  setCurrentProjectCreationId,
} from '../../projects/creation.ts'
import type { MergedIngestion } from '../../projects/model/ingestions.ts'
import { isProjectListed, type Project } from '../../projects/model/project.ts'
import type { TabEntityHandler, TabMeta } from '../../projects/model/tabManager.ts'
import { postOpenActions } from '../../projects/postOpenActions.ts'
import { selectIngestionProgressOfProject, selectProjectById } from '../../projects/select.ts'
import { cancelProjectCreation, openIngestion, openProject, projectCreationStarted } from '../../projects/state.ts'
import { presetShipForm } from '../../ship/workflows.ts'
import type { Profile } from '../../styles/profiles.ts'
import { createProjectFromDrop } from '../create/createProject.ts'
import type { NewProjectMeta } from './open.ts'

/** The behaviour of the tabs of shoots, and of tabs that will become one. */
export const projectTabTypes = {
  project: {
    getEntityById(id, includeHidden) {
      const project = selectProjectById(appStore.getState(), id)
      // A project that is not listed counts as missing, unless the caller wants hidden ones too.
      return project && (includeHidden || isProjectListed(project)) ? project : undefined
    },
    onOpen(project, activate, _route, meta) {
      // A tab in the background opens nothing yet. onFocus does so later, but without `meta`, so
      // `individualFileSelected` is then false.
      if (activate) open(project, meta)
    },
    onReplace(project, wasActive, _route, meta) {
      if (wasActive) open(project, meta)
    },
    onFocus: project => open(project),
    onBlur: project => leave(project, true, false),
    onClose: (project, wasActive) => leave(project, wasActive, true),
  } satisfies TabEntityHandler<Project>,

  projectWithIngestions: {
    getEntityById: id => selectIngestionProgressOfProject(appStore.getState(), id),
    onOpen(ingestion, activate) {
      // must come first, because the tab of the new project closes afterwards
      if (chosenProfile) editWith(ingestion.projectId, chosenProfile)
      if (activate) showIngestion(ingestion)
    },
    onReplace(ingestion, wasActive) {
      if (wasActive) showIngestion(ingestion)
    },
    onFocus: showIngestion,
  } satisfies TabEntityHandler<MergedIngestion>,

  'draft-project': {
    // A draft has no record in the store, so its id serves as the entity.
    getEntityById: id => id,
    onOpen: (_id, _activate, _route, meta) => beginProject(meta as NewProjectMeta),
    onReplace: (_id, _wasActive, _route, meta) => beginProject(meta as NewProjectMeta),
    onReplaced(_id, _wasActive, next, entityType) {
      // Another draft in this place keeps the preset, because beginProject decides whether it
      // still applies.
      if (entityType === 'draft-project') return
      const projectId = entityType === 'project' ? (next as Project).id : (next as MergedIngestion).projectId
      if (chosenProfile) editWith(projectId, chosenProfile)
      // Otherwise the preset could reach a later project that was not started from it.
      chosenProfile = undefined
    },
    onBlur() {
      // A project that takes the place of the draft after this no longer gets the preset.
      chosenProfile = undefined
    },
    onClose() {
      chosenProfile = undefined
      giveUpProjectCreation()
      appStore.dispatch(cancelProjectCreation())
    },
  } satisfies TabEntityHandler<string>,
}

/** The preset to use in the new project, if the photographer started the project from that preset. */
let chosenProfile: Profile | undefined
function editWith(id: string, profile: Profile): void {
  presetShipForm(id, profile)
  // The form is preset at once, but the prompt has to wait until the project has opened.
  postOpenActions.add(id, 'onAfterOpen', 'show-apply-a-style-prompt-on-ship-button')
}

function open({ id }: Project, meta?: TabMeta): void {
  // Anything but exactly true, including a missing `meta`, counts as false.
  const individualFileSelected = meta?.individualFileSelected === true
  appStore.dispatch(openProject({ projectId: id, trigger: meta?.trigger, individualFileSelected }))
}

/**
 * Serves both blur and close, which `isTabGone` tells apart. Closing a tab in the background
 * leaves the open project alone and only tracks the event.
 */
function leave({ id }: Project, wasActive: boolean, isTabGone: boolean): void {
  if (wasActive) appStore.dispatch(closeProject({ id, isTabGone }))
  const data = { trigger: 'toolbar', project_id: id, isActiveProject: wasActive }
  trackAnalyticsEvent({ topic: 'project_closed', data })
}

function showIngestion({ projectId }: MergedIngestion): void {
  appStore.dispatch(openIngestion({ projectId }))
  appHistory.push(routes.ingestProgress.replace(':projectId', projectId))
}

/**
 * Chooses the page by the first value that is present: an import error, then file paths, then a
 * mount point, and without any of them the choice of a source. An error therefore wins even if
 * there are paths too.
 */
function beginProject({ filePaths, importError, creatingFirstProject, mountPoint, profile }: NewProjectMeta): void {
  // a dropped folder, a chosen card or a new attempt continues with the same preset
  if (profile || !(filePaths || importError || mountPoint !== undefined)) chosenProfile = profile
  const projectCreationId = crypto.randomUUID()
  // Set before the asynchronous work below, so that this work can tell whether a newer attempt has
  // begun meanwhile.
  setCurrentProjectCreationId(projectCreationId)
  const started = (trigger: 'button_click' | 'folder_drop') =>
    appStore.dispatch(projectCreationStarted({ projectCreationId, trigger }))
  if (importError) {
    const { name: errorName, message: errorMessage } = importError
    const details = { errorName, errorMessage, projectCreationId }
    log.warn('User redirected to folder selection due to import error', details)
    trackAnalyticsEvent({
      topic: 'import_error_user_redirected',
      data: { error_name: errorName, project_creation_id: projectCreationId },
    })
    appHistory.push(routes.newProjectSource, { importError })
    started('button_click')
  } else if (filePaths) {
    appHistory.push(routes.importing, { importType: 'fake' }) // the disk may have to wake up
    started('folder_drop')
    queueMicrotask(async () => {
      // Runs once the tab exists. Several folders cannot become one project, so a page asks for one of them.
      const isTaken = await createProjectFromDrop(filePaths, {})
      // If a newer attempt has begun, the ids differ and the page stays as it is. Replacing the
      // entry, rather than adding one, keeps the importing page out of the way when the
      // photographer goes back.
      if (!isTaken && currentProjectCreationId === projectCreationId) appHistory.replace(routes.newProjectSource)
    })
  } else if (mountPoint !== undefined) appHistory.push(routes.newIngestion, { replace: false, mountPoint })
  else {
    // Reached without paths, error or mount point. This is also the case in which beginProject
    // clears an old preset if no new one is given.
    appHistory.push(routes.newProjectSource, { creatingFirstProject })
    started('button_click')
  }
}
