import type { ProjectError } from './progress.ts'

/** Photographs of one card or folder, and where they go. */
export interface IngestOriginPayload {
  source: string
  destination: string
  /** All files directly into the destination. */
  flatten: boolean
  /** Without extension. All files that lie under these names are copied. */
  paths: readonly string[]
}

/** What is copied into a shoot. */
export interface IngestPayload {
  orders: readonly IngestOriginPayload[]
  backups: readonly string[]
  copyDuplicates: boolean
  /** They get names by the formula once all of them are there. */
  renameFiles: boolean
  /** What usage events tell of the choice. */
  choice?: Record<string, unknown>
}

/** What the pages of a new project know of it. It travels from one to the next in the state of their routes. */
export interface CreateProjectParams {
  name?: string
  /** The folder of the photographs. */
  path?: string
  /** The source page asks for the folder at once. */
  fromIngest?: boolean
  /** The photographs are copied from a card first. */
  ingestPayload?: IngestPayload
  /** Photographs were chosen, not their folder. */
  individualFileSelected?: boolean
  /** Work from the card this time. */
  skipIngestionSuggestionOnce?: boolean
  projectType?: 'cloud'
  /** The engine has the project already; it waits for its name. */
  startedInAdvance?: boolean
  creatingFirstProject?: boolean
  /** Why the last try came to nothing. */
  importError?: ProjectError
}

/** Asks for a project of a folder. */
export interface ProjectCreation {
  name: string
  path: string
  generatePreviews: boolean
  /** Created while the photographer names it: it goes on with `continueProjectCreation`. True unless it says no. */
  waitForConfirmation?: boolean
  individualFileSelected?: boolean
  skipIngestSuggestion?: boolean
  /** For the pages that may have to ask something. */
  inAdvance?: { replace?: boolean; formState: CreateProjectParams }
  projectType?: 'cloud'
}
