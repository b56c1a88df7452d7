import type { IngestResource, ProjectResource } from '../../../platform/engine/contract.ts'
import { stripDashes } from '../../core/ids.ts'
import type { IncompleteIngestion, Project } from './project.ts'

/** Converts the engine's record of a project to the page's property names. */
export function normalizeProject({ id, attributes }: ProjectResource): Project {
  const { provenance, ...rest } = attributes
  return {
    ...(camelCased(rest) as Omit<Project, 'id' | 'activeImageId'>),
    id,
    activeImageId: null,
    ...(provenance && { provenance: camelCased(provenance) as Record<string, unknown> }),
  }
}

/** Converts the engine's record of a copy from a card, and adds the project that it fills. */
export function normalizeIncompleteIngestion({ id, attributes, relationships }: IngestResource): IncompleteIngestion {
  const project = relationships?.project?.data
  return {
    ...(camelCased(attributes) as Omit<IncompleteIngestion, 'id' | 'projectId'>),
    id,
    projectId: project && 'id' in project ? stripDashes(project.id) : '',
  }
}

/** Converts property names from snake case to camel case. Values stay the same. */
function camelCased(attributes: object): unknown {
  const rename = (name: string) => name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())
  return Object.fromEntries(Object.entries(attributes).map(([name, value]) => [rename(name), value]))
}
