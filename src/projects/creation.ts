import { persistedFlag, persistedNumber } from '../core/persistedValue.ts'

/** The beginning of a new project that is under way: all that is told of it carries its id. */
export let currentProjectCreationId: string | undefined
export function setCurrentProjectCreationId(id: string | undefined): void {
  currentProjectCreationId = id
}

/** Work from memory cards is no longer advised against. */
export const skipIngestSuggestionForMemoryCard = persistedFlag('skip-ingest-suggestion-for-memory-card')

export const shootTypeProjectsCreated = persistedNumber('shoot-type-tracking-projects-created', 0)
export const shootTypeProjectsSinceLastAsked = persistedNumber(
  'shoot-type-tracking-projects-created-since-last-asked',
  0,
)
export function countProjectCreatedForShootType(): void {
  shootTypeProjectsCreated.set(count => count + 1)
  shootTypeProjectsSinceLastAsked.set(count => count + 1)
}
