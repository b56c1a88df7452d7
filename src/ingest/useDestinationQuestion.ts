import { useUiHost } from '../ui/host.tsx'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import { lastIngestDefaultPathStore } from './remembered.ts'

/**
 * Returns a function that asks for the destination, starting in the folder of the last shoot. It returns undefined if
 * the photographer cancels.
 */
export function useDestinationQuestion(): () => Promise<string | undefined> {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()
  return async () => {
    const last = lastIngestDefaultPathStore.get()
    const folder = await chooseFolder({
      buttonLabel: t('ingest.selectDestination'),
      message: t('ingest.selectDestinationMessage'),
      startIn: last && (await tessaryApi.fileSystem.checkPathExists(last)) ? last : undefined,
    })
    if (folder) lastIngestDefaultPathStore.set(tessaryApi.fileHelper.path.dirname(folder))
    return folder
  }
}
