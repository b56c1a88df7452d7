import { type ColorLabel, type Crop, type HotPoint, RAW_EXTENSIONS } from '../../../platform/engine/contract.ts'
import type { FirstPassPlusResult } from './verdict.ts'

export type { ColorLabel, Crop, HotPoint }
/** In the order in which menus and sorted lists show them. */
export const colorLabels = ['Red', 'Yellow', 'Green', 'Blue', 'Purple'] as const satisfies ColorLabel[]
export type Rating = 1 | 2 | 3 | 4 | 5
export type Rotation = 0 | 90 | 180 | 270
/** The engine keeps it as the flags `tagged` and `hide`. */
export type ImageTag = 'tagged' | 'rejected' | 'untagged'
export type FirstPassResult = 'potential' | 'unlikely' | 'undesirable'

/** One photograph of the open project: its raw, JPEG and side files together. Replaced, never mutated. */
export interface Asset {
  id: string
  rating: Rating | null
  color: ColorLabel | null
  tag: ImageTag
  /** Epoch milliseconds of the camera's wall time, read as UTC everywhere. */
  captureTimestamp?: number
  sceneId?: string
  firstPassResult?: FirstPassResult
  sceneRank?: number
  filename: string
  fileTypes: readonly string[]
  rotation: Rotation | null
  /** Without extension. */
  path: string
  cameraModel: string
  cameraSerial: string
  cameraLens: string
  /** `ImageStatus` bits. */
  status: number
  /** Part of the key of decoded pictures: grows when the engine has a better one. */
  resolutionKey: number
  previewGeneratedAt?: number
  pseudoCaptureIndex?: number
  crop: Crop | null
  focusScore: number | null
  focusScoreCalculation?: unknown
  sceneRelativeSharpnessScore?: number
  contextType?: string
  /** In the picture as stored. */
  hotPoint?: HotPoint
  _debug_image_assessment_score_grey?: number
  _debug_image_assessment_score_red?: number
  _debug_scene_ranking_score?: number
  duplicateGroupId?: string
  isDuplicatePrimary?: boolean
  /** On the primary only. */
  duplicateMemberAssetIds?: readonly string[]
  firstPassPlusResult?: FirstPassPlusResult
  /** A key press gave it stars, a colour or a tag. */
  ratedWithKey?: boolean
}

export const isRawImage = ({ fileTypes }: Pick<Asset, 'fileTypes'>): boolean =>
  fileTypes.some(type => RAW_EXTENSIONS.includes(type.toUpperCase()))

/** Something has been decided about it. */
export const isRated = ({ rating, color, tag }: Pick<Asset, 'rating' | 'color' | 'tag'>): boolean =>
  rating !== null || color !== null || tag !== 'untagged'

/** What the photographer decides and undo restores. */
export const undoableFields = ['rating', 'color', 'tag', 'rotation', 'crop'] as const satisfies (keyof Asset)[]
/** The changed decisions about one image; a whole image will do. */
export type Decided = { id: string } & Partial<Pick<Asset, (typeof undoableFields)[number]>>

/** What changes about one image; a field given as undefined goes. */
export interface ImageUpdate {
  id: string
  attributesToUpdate: Partial<Asset>
}
