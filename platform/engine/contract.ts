/**
 * What the application and the local engine say to each other. The page's clients call these operations and hear
 * these events; the engine in this folder answers them; another engine that speaks the same can take its place.
 *
 * Project and asset ids are 32 lower-case hex digits. Documents follow JSON:API.
 */

// ---------------------------------------------------------------------------------------------- documents

export interface Resource<Type extends string = string, Attributes = Record<string, unknown>> {
  type: Type
  id: string
  attributes: Attributes
  relationships?: Record<string, { data: { type: string; id: string } | { type: string; id: string }[] }>
}
export interface Document<Data, Included extends Resource<string, object> = Resource, Meta = Record<string, unknown>> {
  data: Data
  included?: Included[]
  meta?: Meta
  errors?: EngineError[]
}
export interface EngineError {
  id?: string
  status?: string
  title?: string
  detail?: string
  meta?: Record<string, unknown>
}

// ---------------------------------------------------------------------------------------------- projects

/** Bits of a project's `status`. People is always the last one set; Assessments is the highest on purpose. */
export const ProjectStatus = {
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

export type ScanStage = 'metadata_read' | 'assessments' | 'scenes' | 'pre_edit' | 'duplicates' | 'people'
export type ScanCounters = { [Key in `${ScanStage}_${'processed' | 'total'}`]?: number }

export interface StyleRef {
  style_id: string
  model_id?: string
}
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
  provenance?: Record<string, unknown>
}
export type ProjectResource = Resource<'project', ProjectAttributes>

// ---------------------------------------------------------------------------------------------- images

/** Bits of an image's `status`. */
export const ImageStatus = { None: 0, MetadataRead: 1, Faces: 2, Assessments: 4 } as const

export const RAW_EXTENSIONS = 'CR2 CRW CR3 NEF NRW RAF DNG RAW RWL ARW ORF RW2 PEF FFF 3FR'.split(' ')
export const JPEG_EXTENSIONS = ['JPEG', 'JPG']
export const HEIF_EXTENSIONS = ['HEIC', 'HEIF', 'HIF']
export const SIDECAR_EXTENSION = 'XMP'

export type ColorLabel = 'Red' | 'Yellow' | 'Green' | 'Blue' | 'Purple'
/** Edges in 0..1 of the picture as stored (not turned), the level angle in degrees. */
export interface Crop {
  left: number
  top: number
  right: number
  bottom: number
  angle: number
}
/** In the picture as displayed (turned). */
export interface HotPoint {
  x: number
  y: number
  heat: number
}
export interface AssetAttributes {
  /** The file path without its extension; `file_types` hold the extensions exactly as on disk. */
  path: string
  file_types: string[]
  rating: number
  color: ColorLabel | ''
  tagged: boolean
  hide: boolean
  /** Camera wall time labelled UTC: "YYYY-MM-DDTHH:mm:ss.00+00:00". */
  capture_time?: string
  model?: string
  serial?: string
  lens?: string
  pseudo_capture_index?: number
  crop?: Crop | null
  hot_point?: HotPoint | null
  /** EXIF orientation code 1, 3, 6 or 8, the user's turns included. */
  rotation?: number
  status: number
}
export type AssetResource = Resource<'asset', AssetAttributes>

export interface SceneAttributes {
  scene_id: string
  distill_result?: 'potential' | 'unlikely' | 'undesirable'
  distill_rank?: number
  focus_score?: number | null
  focus_score_calculation?: unknown
  context_type?: 'first' | 'second' | 'third' | 'unknown'
  relative_sharpness_score?: number | null
  image_assessment_score_red?: number | null
  image_assessment_score_grey?: number | null
  scene_ranking_score?: number | null
}
export type SceneResource = Resource<'scene', SceneAttributes>
export type DuplicateGroupResource = Resource<
  'duplicate_group',
  { primary_asset_id: string; member_asset_ids: string[] }
>
export type AssetsDocument = Document<AssetResource[], SceneResource | DuplicateGroupResource>

/** What a photographer decides about an image; absent fields stay as they are. */
export interface MetadataPatch {
  /** "0" to "5" */
  rating?: string
  color?: ColorLabel | ''
  tagged?: boolean
  hide?: boolean
  /** EXIF orientation code */
  rotation?: number
  crop?: Crop | null
  capture_time?: string
}

export type FileResource = Resource<'file', { path: string; type: string }>

export interface ShotInformation extends Partial<AssetAttributes> {
  camera_serial?: string
  raw_width?: number
  raw_height?: number
  shutter_speed?: number
  iso?: string | number
  aperture?: string | number
  focal_length?: string | number
  flash?: string | number
  firmware?: string | number
  exposure_program?: string | number
  focus_mode?: string | number
  white_balance?: string | number
  contrast?: string | number
  sharpness?: string | number
  location?: { latitude: number; longitude: number }
}

// ---------------------------------------------------------------------------------------------- faces and people

export interface FaceAttributes {
  xmin: number
  xmax: number
  ymin: number
  ymax: number
  background: boolean
  description?: string
  eye_icon?: string
  eye_icon_color?: string
}
export type FaceResource = Resource<'face', FaceAttributes>
export type PersonResource = Resource<'person', { name: string | null; display_face_id: string; face_count: number }>
export type HighlightGroupResource = Resource<
  'highlight_group',
  { primary_asset_id: string; member_asset_ids: string[] }
>

// ---------------------------------------------------------------------------------------------- machine

export const CAPABILITIES = ['people_filter', 'duplicate_detection', 'scene_ranking', 'shoot_highlights'] as const
export const SCAN_MODELS = [
  'semantic_tags',
  'semantic_embedding',
  'dinov3_eye',
  'dinov3_mouth',
  'convnext_fusion',
] as const
export type LoadStatus = 'not_loaded' | 'loading' | 'loaded' | 'failed'

export interface DriveAttributes {
  internal: boolean
  protocol: string
  vendor: string
  model: string
  capacity: number
  available_space: number
  media_uuid: string
  volume_uuid: string
  drive_type: 'DigitalCard' | 'HardDisk' | 'SolidState'
  mount_point: string
  mount_name: string
  name: string
}
export type DriveResource = Resource<'drive', DriveAttributes>

// ---------------------------------------------------------------------------------------------- operations

export interface Operation<Input, Answer> {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Names after a colon are filled from `params`. */
  path: string
  /** Only in the types: what the operation takes and gives. */
  readonly types?: (input: Input) => Answer
}
type Params<Names extends string> = { params: Record<Names, string> }
type Body<Data, Included = never> = { body: { data: Data; included?: Included[] } }
type Query<Fields> = { query?: Fields }
type Done = unknown

function operation<Input, Answer>(method: Operation<Input, Answer>['method'], path: string): Operation<Input, Answer> {
  return { method, path }
}

/** Names of the maker's own styles that are offered first. */
export const DEFAULT_STYLE_NAMES = { colour: 'Orvelle Natural', bw: 'Orvelle Monochrome' } as const

export const operations = {
  listCapabilities: operation<{}, Document<Resource<'capability', { available: boolean }>[]>>('GET', '/capabilities'),
  listScanModels: operation<{}, Document<Resource<'scan_model', { load_status: LoadStatus }>[]>>('GET', '/scan_models'),
  /** The token is a secret: never log it. */
  setSession: operation<{ body: { meta: { token: string; version: string; userId: string } } }, Done>(
    'POST',
    '/auth/meta',
  ),
  setFeatureFlags: operation<{ body: { flags: (string | Record<string, unknown>)[] } }, Done>('POST', '/feature_flags'),

  listProjects: operation<{}, Document<ProjectResource[]>>('GET', '/projects'),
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
      Body<Resource<'project', { name?: string; path?: string; primary_style?: StyleRef; warm_styles?: StyleRef[] }>>,
    Document<ProjectResource>
  >('PATCH', '/projects/:project'),
  deleteProject: operation<Params<'project'>, Done>('DELETE', '/projects/:project'),
  setShootType: operation<Params<'project'> & Body<Resource<'project', { shoot_type: string }>>, Done>(
    'PUT',
    '/projects/:project/shoot_type',
  ),
  setActiveAsset: operation<
    Params<'project'> & Body<Resource<'project', { asset_id: string; window: string[]; seq: number }>>,
    Done
  >('PUT', '/projects/:project/active-asset'),
  archiveProject: operation<Params<'project'>, Done>('POST', '/projects/:project/archive'),
  rescanProject: operation<Params<'project'> & Query<{ mode?: 'rederive' }>, Done>(
    'PATCH',
    '/projects/:project/rescan',
  ),
  addShipRecord: operation<Params<'project'> & Body<Resource<'ai_metadata'>>, Done>(
    'POST',
    '/projects/:project/ai_metadata',
  ),

  /** With `sort` only a hint at what is looked at first: the answer is then empty. */
  listAssets: operation<Params<'project'> & Query<{ sort?: string }>, AssetsDocument>(
    'GET',
    '/projects/:project/assets',
  ),
  /** 200: all done; 207: `meta.errors` names the images that failed; 400: refused. */
  updateMetadata: operation<
    Params<'project'> & Body<Resource<'metadata', MetadataPatch>[]>,
    { meta?: { errors?: { id: string; title: string }[] } }
  >('PATCH', '/projects/:project/metadata'),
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
  setDuplicatePrimary: operation<
    Params<'project' | 'group'> & Body<Resource<'duplicate_group', { asset_id: string }>>,
    Done
  >('PUT', '/projects/:project/duplicates/:group/primary'),
  deleteDuplicateGroup: operation<Params<'project' | 'group'>, Done>('DELETE', '/projects/:project/duplicates/:group'),
  moveOrCopyAssets: operation<
    Params<'project'> &
      Body<
        Resource<'movecopy', { request_id: string; is_copy: boolean; asset_ids_destinations: Record<string, string> }>
      >,
    Done
  >('POST', '/projects/:project/movecopy'),
  cancelMoveOrCopy: operation<Params<'project' | 'request'>, Done>(
    'POST',
    '/projects/:project/movecopy/:request/cancel',
  ),
  listPeople: operation<Params<'project'>, Document<PersonResource[]>>('GET', '/projects/:project/people'),
  listPersonFaces: operation<Params<'project' | 'person'>, Document<FaceResource[]>>(
    'GET',
    '/projects/:project/people/:person/faces',
  ),
  renamePerson: operation<Params<'project' | 'person'> & Body<Resource<'person', { name: string }>>, Done>(
    'PATCH',
    '/projects/:project/people/:person',
  ),

  listFaces: operation<Params<'asset'> & Query<{ _rotated?: boolean; include?: string }>, Document<FaceResource[]>>(
    'GET',
    '/assets/:asset/faces',
  ),
  getMetadata: operation<Params<'asset'>, Document<Resource<'metadata', ShotInformation>>>(
    'GET',
    '/assets/:asset/metadata',
  ),
  getDuplicateDiagnostics: operation<Params<'asset'>, Document<Resource[]>>(
    'GET',
    '/assets/:asset/duplicate-diagnostics',
  ),
  setAssetStyles: operation<Body<Resource<'asset', { style: StyleRef | null }>[]>, { meta: { skipped: string[] } }>(
    'POST',
    '/assets/style',
  ),
  listFiles: operation<Query<{ _check?: boolean }> & Body<{ type: 'asset'; id: string }[]>, Document<FileResource[]>>(
    'POST',
    '/assets/files',
  ),
  /** With `_trash` the image's files go too; without it only the engine's record does. */
  deleteAsset: operation<Params<'asset'> & Query<{ _trash?: boolean }>, Document<null, FileResource>>(
    'DELETE',
    '/assets/:asset',
  ),
  renameAssets: operation<Body<Resource<'asset', { path: string }>[]>, Done>('POST', '/assets/move'),
  getDuplicateConfig: operation<{}, Document<Resource<'duplicate-detection-config', DuplicateConfig>>>(
    'GET',
    '/config/duplicate-detection',
  ),
  updateDuplicateConfig: operation<
    Body<Resource<'duplicate-detection-config', { [Level in string]?: Record<string, number | null> }>>,
    Document<Resource<'duplicate-detection-config', DuplicateConfig>>
  >('PATCH', '/config/duplicate-detection'),
  getRankingConfig: operation<{}, Document<Resource<'zudav2oviv-config', { primarySubjectMidblinkPenalty: number }>>>(
    'GET',
    '/config/zudav2oviv',
  ),
  updateRankingConfig: operation<
    Body<Resource<'zudav2oviv-config', { primarySubjectMidblinkPenalty: number | null }>>,
    Document<Resource<'zudav2oviv-config', { primarySubjectMidblinkPenalty: number }>>
  >('PATCH', '/config/zudav2oviv'),

  listDrives: operation<Query<{ _path?: string }>, Document<DriveResource[] | DriveResource>>('GET', '/disk_info'),
  listIncompleteIngests: operation<{}, Document<Resource<'ingest'>[]>>('GET', '/ingest/incomplete'),
  installPlugin: operation<{}, Done>('POST', '/rureruzer/install'),
  uninstallPlugin: operation<{}, Done>('POST', '/rureruzer/uninstall'),
  getPluginState: operation<{}, { secs_since_last_heartbeat?: number; lr_version?: string; current_catalog?: string }>(
    'GET',
    '/rureruzer/state',
  ),
  /** A hint: these pictures may be asked for next. */
  prepareStyles: operation<{ body: { asset_id: string; styles: StyleRef[] } }, Done>('POST', '/pre_edit/prerender'),
  listStyles: operation<Query<{ download_models?: boolean; reap_style_covers?: boolean }>, EngineStyle[]>(
    'GET',
    '/edit/style',
  ),
} as const

export type Operations = typeof operations
export type Input<Name extends keyof Operations> = Operations[Name] extends Operation<infer I, unknown> ? I : never
export type Answer<Name extends keyof Operations> = Operations[Name] extends Operation<infer _I, infer A> ? A : never

export type DuplicateConfig = Record<'metadata' | 'faces' | 'gaze' | 'pose' | 'segmentation', Record<string, number>>

export interface EngineStyle {
  id: string
  name: string
  preset_type: 'colour' | 'bw'
  allow_corrections: boolean
  author?: string
  status: 'Incomplete' | 'Preprocessing' | 'Uploading' | 'Training' | 'Complete' | 'Failed' | 'Unknown'
  image_count: number
  created_at: string
  updated_at: string
  model_id: string | null
  bundled: boolean
  model_downloaded: boolean
  correction_count: number
  revision: number
  purchased_preset_slug?: string
  description?: string
  links?: string[]
  cluster_score?: number
  locked?: boolean
}

/** Pictures are plain addresses, not operations: the page hands them to its image loaders. */
export const pictures = {
  thumb: (asset: string) => `/assets/${asset}/thumb?_rotate=false`,
  preview: (project: string, asset: string) => `/projects/${project}/assets/${asset}/preview`,
  cover: (project: string) => `/projects/${project}/cover`,
  face: (project: string, face: string) => `/projects/${project}/faces/${face}/preview`,
}
/** Headers of a picture: its EXIF orientation code, and the photograph's full size as stored. */
export const PICTURE_HEADERS = ['rotation', 'original-width', 'original-height'] as const

// ---------------------------------------------------------------------------------------------- events

type OfAsset<Attributes> = Document<Resource<string, Attributes>>

/** Server-sent events of GET /events, by name. */
export interface EngineEvents {
  asset_preview_generated: Document<
    { id: string; type: string },
    Resource,
    { processing_time_ms: number; style_id?: string }
  >
  /** With status exactly 1 the event carries all that was read from the file; later ones only `hot_point` and `rotation`. */
  asset_status_changed: OfAsset<Partial<AssetAttributes> & { status: number }>
  /** The id is the mount path. */
  drive_mounted: OfAsset<{ volume_name: string }>
  drive_unmounted: OfAsset<{ volume_name: string }>
  project_asset_added: Document<AssetResource, SceneResource | DuplicateGroupResource>
  project_metadata_read: Document<{ id: string; type: string }, Resource, { processing_time_ms: number }>
  project_shoot_type_classified: Document<ProjectResource>
  project_status_changed: Document<ProjectResource, Resource, { errors?: { title: string }[] }>
  scene_ready: Document<SceneResource[]>
  duplicate_groups_ready: Document<null, DuplicateGroupResource>
  duplicate_group_created: Document<DuplicateGroupResource>
  duplicate_group_updated: OfAsset<{
    primary_asset_id: string
    member_asset_ids: string[]
    removed_asset_ids: string[]
  }>
  duplicate_group_deleted: OfAsset<{ asset_ids: string[] }>
  movecopy_progress: OfAsset<{ request_id: string; completed: number; failed: number; total: number }>
  /** The id is the request id. */
  movecopy_complete: OfAsset<{ copied: Record<string, string>; moved: string[]; failed: Record<string, string> }>
  capability_requested_unavailable: OfAsset<{}>
  capability_changed: OfAsset<{ available: boolean }>
  scan_model_changed: OfAsset<{ load_status: LoadStatus }>
}
