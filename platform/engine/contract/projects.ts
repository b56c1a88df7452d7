import { type Body, type Document, type Done, operation, type Params, type Query, type Resource } from './documents.ts'
import type { AssetsDocument, HighlightGroupResource } from './images.ts'
import type { StyleRef } from './styles.ts'

/** Bits of a project's `status`. People is always the last one set; Assessments is the highest on purpose. */
export const ProjectStatus = {
  /**
   * The folder is being listed. If `asset_count` is set, the images are known, and the folder is only being read anew.
   */
  None: 0,
  Discovered: 1,
  MetadataRead: 2,
  Failed: 4,
  Archived: 8,
  PreEdit: 16,
  Scenes: 32,
  Duplicates: 64,
  People: 128,
  Assessments: 256,
} as const
/** All processing bits: the scan is complete. */
export const PROJECT_COMPLETE_MASK = 499
export const SCENES_READY_MASK = 35
export const SCENE_RANKING_READY_MASK = 288

/** Why a scan ended or could not begin, as in "project_status_changed" and refusals. Anything else is a fault. */
export const SCAN_PROBLEMS = {
  nothingFound: 'Failed discovery',
  unreadable: 'This folder cannot be read',
  diskFull: 'The disk is full',
  folderAway: 'The folder is away',
  otherShoot: 'The folder holds the photographs of another shoot',
} as const

export type ScanStage = 'metadata_read' | 'assessments' | 'scenes' | 'pre_edit' | 'duplicates' | 'people'
type ScanCounters = { [Key in `${ScanStage}_${'processed' | 'total'}`]?: number }

export interface ProjectAttributes extends ScanCounters {
  name: string
  path: string
  status: number
  project_type?: 'cloud' | 'package'
  shoot_type?: string
  shoot_type_confidence?: number
  created_at: string
  last_accessed: string
  available: boolean
  read_only: boolean
  generate_previews: boolean
  asset_count: number
  /** How many images have a RAW file. Missing until the folder has been read. */
  raw_count?: number
  /** Changes each time the cover changes. */
  cover?: number
  provenance?: Record<string, unknown>
}
export type ProjectResource = Resource<'project', ProjectAttributes>

export const projectOperations = {
  getProjects: operation<{}, Document<ProjectResource[]>>('GET', '/projects'),
  createProject: operation<
    Query<{ _skip_disk_detect?: boolean }> &
      Body<
        Resource<
          'project',
          {
            name?: string
            path: string
            generate_previews: boolean
            project_type?: string
            primary_style?: StyleRef
            warm_styles?: StyleRef[]
          }
        >
      >,
    Document<ProjectResource>
  >('POST', '/projects'),
  updateProject: operation<
    Params<'project'> &
      Body<
        Resource<
          'project',
          {
            name?: string
            path?: string
            generate_previews?: boolean
            primary_style?: StyleRef
            warm_styles?: StyleRef[]
          }
        >
      >,
    Document<ProjectResource>
  >('PATCH', '/projects/:project'),
  /**
   * Returns the styles chosen for the project and for single images. `warm_styles` is missing if nobody has chosen any
   * yet.
   */
  getChosenStyles: operation<
    Params<'project'>,
    { primary_style?: StyleRef; warm_styles?: StyleRef[]; images: Record<string, string> }
  >('GET', '/projects/:project/styles'),
  deleteProject: operation<Params<'project'>, Done>('DELETE', '/projects/:project'),
  setShootType: operation<Params<'project'> & Body<Resource<'project', { shoot_type: string }>>, Done>(
    'PUT',
    '/projects/:project/shoot_type',
  ),
  putActiveAsset: operation<
    Params<'project'> & Body<Resource<'project', { asset_id: string; window: string[]; seq: number }>>,
    Done
  >('PUT', '/projects/:project/active-asset'),
  archiveProject: operation<Params<'project'>, Done>('POST', '/projects/:project/archive'),
  rescanProject: operation<Params<'project'> & Query<{ mode?: 'rederive' }>, Done>(
    'PATCH',
    '/projects/:project/rescan',
  ),
  createProjectAiMetadata: operation<Params<'project'> & Body<Resource<'ai_metadata'>>, Done>(
    'POST',
    '/projects/:project/ai_metadata',
  ),

  /** With `sort`, the answer is empty: it only tells the engine which images to analyse first. */
  getAssets: operation<Params<'project'> & Query<{ sort?: string }>, AssetsDocument>(
    'GET',
    '/projects/:project/assets',
  ),
  listHighlights: operation<
    Params<'project'> & Query<{ undesirable_floor?: number }>,
    Document<
      Resource<
        'project',
        {
          undesirable_floor: number
          enabled: boolean
          total_scene_count: number
          scored_scene_count: number
          eligible_scene_count: number
          dropped_scene_count: number
        }
      >,
      HighlightGroupResource
    >
  >('GET', '/projects/:project/highlights'),
} as const
