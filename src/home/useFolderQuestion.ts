/*
 * Fills in the functions of the shared folderQuestion object from inside React, where the
 * translation and the host's folder chooser are at hand. Code outside React can then call them
 * like plain functions. The effect assigns both again when either dependency changes.
 */
import { useEffect } from 'react'
import { useUiHost } from '../ui/host.tsx'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import { folderQuestion } from './folderQuestion.ts'

/** Lets workflows ask for a folder in the photographer's language. Used once, in the application's frame. */
export function useFolderQuestion(): void {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()
  useEffect(() => {
    folderQuestion.ask = () =>
      chooseFolder({
        message: t('projects.newProject.filesDialog.message'),
        buttonLabel: t('projects.newProject.filesDialog.buttonLabel'),
      })
    // The first path is taken, so an answer without paths resolves to undefined.
    folderQuestion.askForPackage = async () => {
      const filters = [{ name: t('projects.openPackage.filesDialog.filter'), extensions: ['orvelle'] }]
      const { filePaths } = await tessaryApi.dialog.showOpenDialog({ properties: ['openFile'], filters })
      return filePaths[0]
    }
  }, [t, chooseFolder])
}
