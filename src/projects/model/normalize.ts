import type { IngestResource, ProjectResource } from '../../../platform/engine/contract.ts'
import { stripDashes } from '../../core/ids.ts'
import type { IncompleteIngestion, Project } from './project.ts'

/** The engine's record of a project, in the page's names. */
export function normalizeProject({ id, attributes }: ProjectResource, engineAddress: string): Project {
  const { provenance, ...rest } = attributes
  const project = Object.fromEntries(Object.entries(rest).map(([name, value]) => [camelCase(name), value]))
  return {
    ...(project as unknown as Omit<Project, 'id' | 'activeImageId'>),
    id,
    activeImageId: null,
    coverImageUrl: `${engineAddress}/projects/${id}/cover/bmp`,
    ...(provenance && {
      provenance: Object.fromEntries(Object.entries(provenance).map(([name, value]) => [camelCase(name), value])),
    }),
  }
}

/** A copy from a card, with the project that it fills. */
export function normalizeIngestion({ id, attributes, relationships }: IngestResource): IncompleteIngestion {
  const project = relationships?.project?.data
  return {
    id,
    projectId: project && 'id' in project ? stripDashes(project.id) : '',
    status: attributes.status,
    assetsProcessed: attributes.assets_processed,
    totalAssetCount: attributes.total_asset_count,
  }
}

function camelCase(name: string): string {
  return name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())
}
