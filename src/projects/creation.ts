import { persistedFlag, persistedList, persistedNumber } from '../core/persistedValue.ts'

/** The beginning of a new project that is under way: all that is told of it carries its id. */
export let currentProjectCreationId: string | undefined
export function setCurrentProjectCreationId(id: string | undefined): void {
  currentProjectCreationId = id
}

/** Those whose tab was closed: no project is wanted any more. */
const givenUp = new Set<string | undefined>()
export const giveUpProjectCreation = () => void givenUp.add(currentProjectCreationId)
export const isProjectCreationGivenUp = (id: string | undefined) => id !== undefined && givenUp.has(id)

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

interface CreatedProject {
  projectId: string
  yearCreated: number
  /** 1 to 12 */
  monthCreated: number
  timeCreated: number
}
/** The projects created on this machine: statistics tell the how-many-eth of its month one is. */
export const createdProjects = persistedList<CreatedProject>('project-tracking-data')

export function noteCreatedProject(projectId: string, at = new Date()): void {
  const record = {
    projectId,
    yearCreated: at.getFullYear(),
    monthCreated: at.getMonth() + 1,
    timeCreated: at.getTime(),
  }
  createdProjects.set(projects => [...projects, record])
}
