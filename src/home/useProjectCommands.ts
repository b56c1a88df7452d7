/*
 * Provides the command handlers for starting, renaming, finding, moving and rescanning a project.
 * One effect registers them together and registers them again when the translation or the folder
 * chooser changes. Those that need a project go through ofOpenProject, which reads the store when
 * the command runs, so a change of project needs no new registration.
 */
import { useEffect } from 'react'
import { provideCommands } from '../commands/runCommand.ts'
import { isAppRoute } from '../core/routes.ts'
import { appStore } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import type { Project } from '../projects/model/project.ts'
import { selectActiveProjectId, selectProjectById } from '../projects/select.ts'
import { useUiHost } from '../ui/host.tsx'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import { showModal } from '../ui/modal/state.ts'
import { changeProjectFolder, openFolder, rescanProject } from './workflows.ts'

/** They stand in the frame, for some ask for a folder in the photographer's language. */
export function useProjectCommands(): void {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()
  useEffect(() => {
    const ask = () =>
      chooseFolder({
        message: t('projects.newProject.filesDialog.message'),
        buttonLabel: t('projects.newProject.filesDialog.buttonLabel'),
      })
    provideCommands({
      async NEW_PROJECT() {
        // Outside the application's routes the command ends before the folder dialog appears.
        if (!isAppRoute(selectRoute(appStore.getState()))) return
        const folder = await ask()
        if (folder) await openFolder(folder)
      },
      RENAME_PROJECT: ofOpenProject(project => appStore.dispatch(showModal({ type: 'rename-project', project }))),
      OPEN_SOURCE_FOLDER_IN_FINDER: ofOpenProject(({ path }) => tessaryApi.messages.send('open-with-finder', path)),
      CHANGE_SOURCE_FOLDER: ofOpenProject(async ({ id, path }) => {
        const folder = await ask()
        // Neither a cancelled dialog nor choosing the folder it already has starts a change.
        if (folder && folder !== path) await changeProjectFolder(id, folder)
      }),
      REFRESH_SOURCE_FOLDER: ofOpenProject(({ id }) => rescanProject(id)),
    })
  }, [t, chooseFolder])
}

/**
 * Wraps a handler so that it gets the project that is active when the command runs. Without one,
 * the command does nothing. The result is discarded with void, so the caller can't wait for an
 * async handler.
 */
const ofOpenProject = (run: (project: Project) => unknown) => () => {
  const state = appStore.getState()
  const project = selectProjectById(state, selectActiveProjectId(state))
  if (project) void run(project)
}
