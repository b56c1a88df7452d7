import type { ProjectError } from './progress.ts'

/** Photographs of one card or folder, and their destination. */
export interface IngestOriginPayload {
  source: string
  destination: string
  /** Whether all files go directly into the destination, without its subfolders. */
  flatten: boolean
  /** Paths without extension. All files with one of these names are copied. */
  paths: readonly string[]
}

/** The photographs to copy into a shoot. */
export interface IngestPayload {
  orders: readonly IngestOriginPayload[]
  backups: readonly string[]
  copyDuplicates: boolean
  /** Whether the photographs are renamed by the formula once all of them are copied. */
  renameFiles: boolean
  /** Properties of the choice for usage events. */
  choice?: Record<string, unknown>
}

/**
 * What the pages of project creation know about the new project. Each page passes it to the next in its route's state.
 */
export interface CreateProjectParams {
  name?: string
  /** The folder of the photographs. */
  path?: string
  /** Whether the source page asks for the folder at once. */
  fromIngest?: boolean
  /** The photographs to copy from a card first. */
  ingestPayload?: IngestPayload
  /** Whether the photographer chose photographs instead of their folder. */
  individualFileSelected?: boolean
  /** Whether to work directly from the card this time. */
  skipIngestionSuggestionOnce?: boolean
  projectType?: 'cloud'
  /** Whether the engine already has the project, which only waits for its name. */
  startedInAdvance?: boolean
  creatingFirstProject?: boolean
  /** Why the last attempt failed. */
  importError?: ProjectError
}

/** A request to create a project from a folder. */
export interface ProjectCreation {
  name: string
  path: string
  generatePreviews: boolean
  /**
   * Whether the project is created while the photographer names it, and waits for `continueProjectCreation`. True by
   * default.
   */
  waitForConfirmation?: boolean
  individualFileSelected?: boolean
  skipIngestSuggestion?: boolean
  /** For pages that may have to ask a question. */
  inAdvance?: { replace?: boolean; formState: CreateProjectParams }
  projectType?: 'cloud'
}
