import { isAppRoute } from '../core/routes.ts'
import { appStore } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import { ingestMore } from '../ingest/openIngestPage.ts'
import type { Project } from '../projects/model/project.ts'
import { selectActiveProject } from '../projects/select.ts'
import { changeProjectSource, openProjectFolder, rescanProject } from '../projects/state.ts'
import { tabManager } from '../projects/tabManager.ts'
import { showModal } from '../ui/modal/state.ts'
import { folderQuestion } from './folderQuestion.ts'
import { openPackage } from './openPackage.ts'
import { openDraftProject } from './tabs/open.ts'

const ofActiveProject = (run: (project: Project) => unknown) => () => {
  const project = selectActiveProject(appStore.getState())
  if (project) run(project)
}

export const projectCommands = {
  NEW_PROJECT() {
    if (isAppRoute(selectRoute(appStore.getState()))) openDraftProject({ trigger: 'system_menu' })
  },
  async OPEN_PACKAGE() {
    const path = await folderQuestion.askForPackage?.()
    if (path) await openPackage(path)
  },
  RENAME_PROJECT: ofActiveProject(project => appStore.dispatch(showModal({ type: 'rename-project', project }))),
  OPEN_SOURCE_FOLDER_IN_FINDER: ofActiveProject(({ id }) => appStore.dispatch(openProjectFolder({ id }))),
  CHANGE_SOURCE_FOLDER: ofActiveProject(({ id }) => appStore.dispatch(changeProjectSource({ id }))),
  REFRESH_SOURCE_FOLDER: ofActiveProject(({ id }) => appStore.dispatch(rescanProject({ id }))),
  PROJECT_INGEST: ofActiveProject(ingestMore),

  CLOSE_TAB: () => tabManager.closeActive({ trigger: 'system_menu' }),
  CLOSE_OTHER_TABS: () => tabManager.closeInactive({ trigger: 'system_menu' }),
  CLOSE_ALL_TABS: () => tabManager.closeAll({ trigger: 'system_menu' }),
  NEXT_TAB: () => tabManager.focusNext({ trigger: 'system_shortcut' }),
  PREVIOUS_TAB: () => tabManager.focusPrevious({ trigger: 'system_shortcut' }),
}
