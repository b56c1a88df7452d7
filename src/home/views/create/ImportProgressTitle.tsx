/*
 * Joins the counts in the store's importScreen state with the import type from the router's
 * location, and hands both to the shared progress view.
 */
import { useSelector } from 'react-redux'
import { useLocation } from 'react-router'
import type { RootState } from '../../../core/store.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import type { ImportType } from '../../workflows/importingScreen.ts'
import { IngestProgressView } from '../IngestProgressView.tsx'

/**
 * The ingest entry has no heading, but its key is needed because the import type indexes this
 * object.
 */
const titles = {
  fake: <Message id="newProject.importProgress.fake.title" />,
  reImport: <Message id="newProject.importProgress.reImport.title" />,
  rescan: <Message id="newProject.importProgress.rescan.title" />,
  ingest: null,
}

/** Shows the progress while a project's folder is read. */
export function ImportProgressTitle() {
  const { assetsProcessed, totalAssetCount } = useSelector((state: RootState) => state.importScreen)
  // Opened without a location state, the page falls back to "fake", whose bar fills by itself and
  // ignores the counts.
  const importType: ImportType = useLocation().state?.importType ?? 'fake'
  return (
    <IngestProgressView
      importType={importType}
      content={titles[importType]}
      assetsProcessed={assetsProcessed}
      totalAssetCount={totalAssetCount}
      progressStatusContent={<Message id="newProject.importProgress.statusContent" />}
    />
  )
}
