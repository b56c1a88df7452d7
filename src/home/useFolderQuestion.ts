import { useEffect } from 'react'
import { useUiHost } from '../ui/host.tsx'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import { folderQuestion } from './changingSource.ts'

/** Stands in the frame: workflows that need a folder ask for it in the photographer's language. */
export function useFolderQuestion(): void {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()
  useEffect(() => {
    folderQuestion.ask = () =>
      chooseFolder({
        message: t('projects.newProject.filesDialog.message'),
        buttonLabel: t('projects.newProject.filesDialog.buttonLabel'),
      })
  }, [t, chooseFolder])
}
