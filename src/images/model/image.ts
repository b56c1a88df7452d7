import { type ColorLabel, type Crop, type HotPoint, RAW_EXTENSIONS } from '../../../platform/engine/contract.ts'
import type { FirstPassPlusResult } from './verdict.ts'

export type { ColorLabel, Crop, HotPoint }
/** Colour labels, in the order in which menus and sorted lists show them. */
export const colorLabels = ['Red', 'Yellow', 'Green', 'Blue', 'Purple'] as const satisfies ColorLabel[]
export type Rating = 1 | 2 | 3 | 4 | 5
export type Rotation = 0 | 90 | 180 | 270
/** What the engine stores as the flags `tagged` and `hide`. */
export type ImageTag = 'tagged' | 'rejected' | 'untagged'
export type FirstPassResult = 'potential' | 'unlikely' | 'undesirable'

/** One photograph of the open project, with its RAW, JPEG and side files. It is replaced, never mutated. */
export interface Asset {
  id: string
  rating: Rating | null
  color: ColorLabel | null
  tag: ImageTag
  /** The camera's wall time in epoch milliseconds, read as UTC everywhere. */
  captureTimestamp?: number
  sceneId?: string
  firstPassResult?: FirstPassResult
  sceneRank?: number
  filename: string
  fileTypes: readonly string[]
  rotation: Rotation | null
  /** The path without extension. */
  path: string
  cameraModel: string
  cameraSerial: string
  cameraLens: string
  /** A combination of `ImageStatus` bits. */
  status: number
  /** Part of the key of decoded pictures. It grows when the engine has a better picture. */
  resolutionKey: number
  previewGeneratedAt?: number
  pseudoCaptureIndex?: number
  crop: Crop | null
  focusScore: number | null
  focusScoreCalculation?: unknown
  sceneRelativeSharpnessScore?: number
  contextType?: string
  /** The position in the picture as stored. */
  hotPoint?: HotPoint
  _debug_image_assessment_score_grey?: number
  _debug_image_assessment_score_red?: number
  _debug_scene_ranking_score?: number
  duplicateGroupId?: string
  isDuplicatePrimary?: boolean
  /** All members of the group; only the primary image has this list. */
  duplicateMemberAssetIds?: readonly string[]
  firstPassPlusResult?: FirstPassPlusResult
  /** Whether a key press gave it stars, a colour or a tag. */
  ratedWithKey?: boolean
}

export const isRawImage = ({ fileTypes }: Pick<Asset, 'fileTypes'>): boolean =>
  fileTypes.some(type => RAW_EXTENSIONS.includes(type.toUpperCase()))

/** Whether a photograph has stars, a colour or a tag. */
export const isRated = ({ rating, color, tag }: Pick<Asset, 'rating' | 'color' | 'tag'>): boolean =>
  rating !== null || color !== null || tag !== 'untagged'

/** The fields that the photographer decides and undo restores. */
export const undoableFields = ['rating', 'color', 'tag', 'rotation', 'crop'] as const satisfies (keyof Asset)[]
/** The changed decisions about one image. A whole image fits too. */
export type ImageDecision = { id: string } & Partial<Pick<Asset, (typeof undoableFields)[number]>>

/** A change of one image. Fields given as undefined are removed. */
export interface ImageUpdate {
  id: string
  attributesToUpdate: Partial<Asset>
}
