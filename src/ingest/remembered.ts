import { persistedFlag, persistedText } from '../core/persistedValue.ts'

/** The draft tab in which a new project is set up. */
export const NEW_PROJECT_TAB_ID = 'new-project-tab'

/** The folder around the last destination. */
export const lastIngestDefaultPathStore = persistedText('last-ingest-default-path')
export const hasSeenIngestWelcomeModalStore = persistedFlag('has-seen-ingest-welcome-modal')
