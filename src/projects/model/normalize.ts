import type { IngestResource, ProjectResource } from '../../../platform/engine/contract.ts'
import { stripDashes } from '../../core/ids.ts'
import type { IncompleteIngestion, Project } from './project.ts'

/** The engine's record of a project, in the page's names. */
export function normalizeProject({ id, attributes }: ProjectResource): Project {
  const { provenance, ...rest } = attributes
  return {
    ...(camelCased(rest) as Omit<Project, 'id' | 'activeImageId'>),
    id,
    activeImageId: null,
    ...(provenance && { provenance: camelCased(provenance) as Record<string, unknown> }),
  }
}

/** A copy from a card, with the project that it fills. */
export function normalizeIncompleteIngestion({ id, attributes, relationships }: IngestResource): IncompleteIngestion {
  const project = relationships?.project?.data
  return {
    ...(camelCased(attributes) as Omit<IncompleteIngestion, 'id' | 'projectId'>),
    id,
    projectId: project && 'id' in project ? stripDashes(project.id) : '',
  }
}

/** The engine's names as the page writes them; what they hold stays. */
export function camelCased(attributes: object): unknown {
  const rename = (name: string) => name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())
  return Object.fromEntries(Object.entries(attributes).map(([name, value]) => [rename(name), value]))
}
