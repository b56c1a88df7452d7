import { persistedFlag, persistedList, persistedNumber } from '../core/persistedValue.ts'

/** The id of the project creation that is under way. All usage events about it carry this id. */
export let currentProjectCreationId: string | undefined
export function setCurrentProjectCreationId(id: string | undefined): void {
  currentProjectCreationId = id
}

/** Creations whose tab was closed: the photographer no longer wants these projects. */
const givenUp = new Set<string | undefined>()
export const giveUpProjectCreation = () => void givenUp.add(currentProjectCreationId)
export const isProjectCreationGivenUp = (id: string | undefined) => id !== undefined && givenUp.has(id)

/** Whether the advice against working from memory cards is turned off. */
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
/** The projects created on this machine. Statistics report which number a project has in its month. */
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
