import { persistedFlag, persistedText } from '../core/persistedValue.ts'

/** The id of the draft tab for a new project. */
export const NEW_PROJECT_TAB_ID = 'new-project-tab'

/** The folder that contains the last destination. */
export const lastIngestDefaultPathStore = persistedText('last-ingest-default-path')
export const hasSeenIngestWelcomeModalStore = persistedFlag('has-seen-ingest-welcome-modal')
