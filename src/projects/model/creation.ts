import type { ProjectError } from './progress.ts'

/** What the pages of a new project know of it. It travels from one to the next in the state of their routes. */
export interface CreateProjectParams {
  name?: string
  /** The folder of the photographs. */
  path?: string
  /** The source page asks for the folder at once. */
  fromIngest?: boolean
  /** The photographs are copied from a card first. */
  ingestPayload?: Record<string, unknown>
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
