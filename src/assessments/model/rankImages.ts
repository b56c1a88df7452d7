import type { Asset } from '../../viewer/model/image.ts'
import { FirstPassPlusAssessmentType as Class, type FirstPassPlusResult } from './classes.ts'
import { type FirstPassPlusInput, type RankedImage, rankScene } from './ranking.ts'
import type { FirstPassPlusConfig, FirstPassPlusRankingOptions } from './settings.ts'
import { type DuplicateStacking, isCollapsedDuplicateGroup } from './stacks.ts'

type Config = FirstPassPlusConfig
type Options = FirstPassPlusRankingOptions

/** The results of all images that belong to a scene, by image id. */
export function rankImages(
  images: Iterable<Asset>,
  config: Config,
  options?: Options,
  stacking?: DuplicateStacking,
): Map<string, FirstPassPlusResult> {
  const scenes = new Map<string, Asset[]>()
  for (const image of images) {
    if (image.sceneId == null) continue
    const scene = scenes.get(image.sceneId)
    if (scene) scene.push(image)
    else scenes.set(image.sceneId, [image])
  }
  const results = new Map<string, FirstPassPlusResult>()
  for (const scene of scenes.values())
    for (const { id, firstPassPlusResult } of rankShownImages(scene, config, options, stacking))
      results.set(id, firstPassPlusResult)
  return results
}

/** Ranks one scene: the images that stacks show among themselves, hidden ones against them without a rank of their own. */
export function rankShownImages(
  scene: readonly Asset[],
  config: Config,
  options?: Options,
  stacking?: DuplicateStacking,
): RankedImage[] {
  const isHidden = (image: Asset) =>
    !!stacking && !image.isDuplicatePrimary && isCollapsedDuplicateGroup(image.duplicateGroupId, stacking)
  const hidden = scene.filter(isHidden)
  if (!hidden.length) return rankScene(scene.map(toFirstPassPlusInput), config, options)
  const shown = scene.filter(image => !isHidden(image))
  return [
    ...rankScene(shown.map(toFirstPassPlusInput), config, options),
    ...rankScenesForFirstPassPlus(shown, hidden, config, options),
  ]
}

/** The results of hidden stack members only: they take no rank, and none is the best. */
export function rankScenesForFirstPassPlus(
  shown: readonly Asset[],
  hidden: readonly Asset[],
  config: Config,
  options?: Options,
): RankedImage[] {
  const ranked = rankScene([...shown, ...hidden].map(toFirstPassPlusInput), config, options)
  return ranked.slice(shown.length).map(({ id, firstPassPlusResult: { sceneRank: _, ...result } }) => ({
    id,
    firstPassPlusResult:
      result.assessmentType === Class.best ? { ...result, assessmentType: Class.aboveAverage } : result,
  }))
}

export function toFirstPassPlusInput(image: Asset): FirstPassPlusInput {
  return {
    id: image.id,
    imageAssessmentScoreRed: image._debug_image_assessment_score_red,
    imageAssessmentScoreGrey: image._debug_image_assessment_score_grey,
    contextType: image.contextType,
    sceneRelativeSharpnessScore: image.sceneRelativeSharpnessScore,
    sceneRankingScore: image._debug_scene_ranking_score,
  }
}
