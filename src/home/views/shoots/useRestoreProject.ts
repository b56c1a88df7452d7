import type { Project } from '../../../projects/model/project.ts'
import { useUiHost } from '../../../ui/host.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { restoreProjectFromArchive } from '../../archive.ts'

/** Restores a project; a folder that is gone is asked for in the photographer's language. */
export function useRestoreProject(): (project: Project) => void {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()
  return project =>
    void restoreProjectFromArchive(project, () =>
      chooseFolder({
        message: t('projects.newProject.filesDialog.message'),
        buttonLabel: t('projects.newProject.filesDialog.buttonLabel'),
      }),
    )
}
