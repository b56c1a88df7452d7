/*
 * Turns the engine's document into image records, and the times, tags and scores in it into the
 * values that the rest of the program uses. Scenes and duplicate groups arrive beside the images;
 * they are first matched to them, by place in the list or by id, and then each image is built in
 * one go from its own attributes, its scene and its group. Ranking comes last, while the new
 * images are still unshared. The converters for attributes and for scenes are exported, so that
 * other code can apply the same rules to a single finding.
 */
import {
  type AssetAttributes,
  type AssetResource,
  type AssetsDocument,
  ImageStatus,
  type SceneAttributes,
  type SceneResource,
} from '../../../platform/engine/contract.ts'
import { displayFilename } from '../../core/fileNames.ts'
import { placeOf, type Records, recordsOf } from '../../core/records.ts'
import {
  type DuplicateFields,
  type DuplicateGroup,
  indexDuplicateGroupsByAsset,
  isValidDuplicateGroupResource,
  normalizeDuplicateGroup,
} from './duplicateGroups.ts'
import { type Asset, colorLabels, type ImageTag, type Rating } from './image.ts'
import { exifOrientationToDegrees, unrotateHotPoint } from './rotation.ts'

/** Writes verdicts straight into new images, to which nothing else refers yet. */
export type RankNewImages = (images: readonly Asset[]) => void

/** Returns the images of the engine's document, in its order. */
export function normalizeProjectAssets(document: AssetsDocument, rank?: RankNewImages): Records<Asset> {
  // The place in this list ties everything together: scenes, images and the finished records all
  // use the same index.
  const ids = document.data.map(({ id }) => id)
  const scenes: (SceneAttributes | undefined)[] = new Array(ids.length)
  const groups: DuplicateGroup[] = []
  for (const resource of document.included ?? [])
    if (resource.type === 'scene') {
      // A scene whose image is not in this document has no place and is skipped.
      const place = placeOf({ ids }, assetIdOfScene(resource as SceneResource))
      const { attributes } = resource as SceneResource
      // An image may have several scene resources. Their attributes are merged, and the later one
      // wins where both have a field.
      if (place !== undefined) scenes[place] = scenes[place] ? { ...scenes[place], ...attributes } : attributes
    } else if (isValidDuplicateGroupResource(resource)) groups.push(normalizeDuplicateGroup(resource))
  const members = indexDuplicateGroupsByAsset(groups)
  const images = document.data.map((resource, place) => imageOf(resource, scenes[place], members.get(resource.id)))
  // Has to run before the images are handed out, as it changes them in place. Without a ranking
  // function the verdicts stay as the engine sent them.
  rank?.(images)
  return recordsOf(images, ids)
}

/** Converts what the engine says of a photograph, in its list and in its events alike. */
export function fieldsFromAttributes(attributes: Partial<AssetAttributes>) {
  // Every field is always present: an attribute that is missing gives null, 'Unknown' or another
  // default, so spreading the result over an existing image also overwrites what the engine did
  // not mention. With ||, 0 stars and an empty camera name count as missing, while ?? keeps a
  // status of 0. Colours and rotations that are not in the tables become null.
  return {
    rating: (attributes.rating || null) as Rating | null,
    color: colorLabels.find(label => label === attributes.color) ?? null,
    tag: tagOf(attributes),
    captureTimestamp: captureTimestampOf(attributes.capture_time),
    rotation: (attributes.rotation ? exifOrientationToDegrees[attributes.rotation] : null) ?? null,
    cameraModel: attributes.model || 'Unknown',
    cameraSerial: attributes.serial || 'Unknown',
    cameraLens: attributes.lens || 'Unknown',
    status: attributes.status ?? ImageStatus.None,
    pseudoCaptureIndex: attributes.pseudo_capture_index,
    crop: attributes.crop ?? null,
  } satisfies Partial<Asset>
}

/**
 * The relationship may be absent, null or a list. In these cases the scene's own id is taken for
 * the id of the image.
 */
function assetIdOfScene({ id, relationships }: SceneResource): string {
  const asset = relationships?.asset?.data
  return (asset && !Array.isArray(asset) ? asset.id : undefined) ?? id
}

type SceneFields = Pick<
  Asset,
  | 'sceneId'
  | 'firstPassResult'
  | 'sceneRank'
  | 'focusScore'
  | 'focusScoreCalculation'
  | 'contextType'
  | 'sceneRelativeSharpnessScore'
  | '_debug_image_assessment_score_grey'
  | '_debug_image_assessment_score_red'
  | '_debug_scene_ranking_score'
>

/** Converts what the engine found about an image within its scene. */
export function sceneFields(attributes: SceneAttributes): SceneFields {
  // Null from the engine becomes undefined, except for the focus score, where a missing score and
  // 0 both become null. A rank or another score of 0 is kept.
  return {
    // engines have sent numbers too
    sceneId: attributes.scene_id == null ? undefined : String(attributes.scene_id),
    firstPassResult: attributes.distill_result ?? undefined,
    sceneRank: attributes.distill_rank ?? undefined,
    focusScore: attributes.focus_score || null,
    focusScoreCalculation: attributes.focus_score_calculation,
    contextType: attributes.context_type ?? undefined,
    sceneRelativeSharpnessScore: attributes.relative_sharpness_score ?? undefined,
    _debug_image_assessment_score_grey: attributes.image_assessment_score_grey ?? undefined,
    _debug_image_assessment_score_red: attributes.image_assessment_score_red ?? undefined,
    _debug_scene_ranking_score: attributes.scene_ranking_score ?? undefined,
  }
}

/**
 * Makes an image. All images have all fields in the same order, which makes reading 50,000 of them several times
 * faster.
 */
function imageOf(
  { id, attributes }: AssetResource,
  found?: SceneAttributes,
  group?: DuplicateFields,
): Record<keyof Asset, unknown> & Asset {
  const scene = found && sceneFields(found)
  const facts = fieldsFromAttributes(attributes)
  // The return type demands every key of Asset, so a field added there does not compile until it
  // is listed here. Keep undefined fields in the list, since leaving them out for some images
  // would give those another shape. The preview time and the key mark start undefined; when a
  // reading replaces known images, the reducer copies both from the former ones.
  return {
    id,
    rating: facts.rating,
    color: facts.color,
    tag: facts.tag,
    captureTimestamp: facts.captureTimestamp,
    rotation: facts.rotation,
    cameraModel: facts.cameraModel,
    cameraSerial: facts.cameraSerial,
    cameraLens: facts.cameraLens,
    status: facts.status,
    pseudoCaptureIndex: facts.pseudoCaptureIndex,
    crop: facts.crop,
    sceneId: scene?.sceneId,
    firstPassResult: scene?.firstPassResult,
    sceneRank: scene?.sceneRank,
    filename: displayFilename(attributes.path, attributes.file_types),
    fileTypes: attributes.file_types,
    path: attributes.path,
    resolutionKey: attributes.picture ?? 1,
    previewGeneratedAt: undefined,
    focusScore: scene?.focusScore ?? null,
    focusScoreCalculation: scene?.focusScoreCalculation,
    sceneRelativeSharpnessScore: scene?.sceneRelativeSharpnessScore,
    contextType: scene?.contextType,
    hotPoint: attributes.hot_point ? unrotateHotPoint(attributes.hot_point, facts.rotation ?? 0) : undefined,
    _debug_image_assessment_score_grey: scene?._debug_image_assessment_score_grey,
    _debug_image_assessment_score_red: scene?._debug_image_assessment_score_red,
    _debug_scene_ranking_score: scene?._debug_scene_ranking_score,
    duplicateGroupId: group?.duplicateGroupId,
    isDuplicatePrimary: group?.isDuplicatePrimary,
    duplicateMemberAssetIds: group?.duplicateMemberAssetIds,
    firstPassPlusResult: undefined,
    ratedWithKey: undefined,
  }
}

/**
 * Hiding wins: an image that is both hidden and tagged is rejected.
 */
function tagOf({ hide, tagged }: Partial<AssetAttributes>): ImageTag {
  return hide ? 'rejected' : tagged ? 'tagged' : 'untagged'
}

/**
 * Returns a capture time in milliseconds. Camera times have no zone: a text without one is read as UTC, never as local
 * time.
 */
export function captureTimestampOf(text: string | undefined): number | undefined {
  if (!text) return undefined
  // '2026-06-20T02:00:00' ends without a zone and gets a Z, so it means 02:00 UTC. With +02:00 at
  // its end it stays as it is and means midnight UTC.
  const time = Date.parse(/(Z|[+-]\d\d:?\d\d)$/.test(text) ? text : `${text}Z`)
  // NaN must not get into an image: it never equals itself, so each new reading would find that
  // image changed.
  return Number.isNaN(time) ? undefined : time
}
