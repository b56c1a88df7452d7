import type { Asset } from '../../images/model/image.ts'
import { FirstPassPlusAssessmentType as Class, type FirstPassPlusResult } from '../../images/model/verdict.ts'
import { type FirstPassPlusInput, type RankedImage, rankScene } from './ranking.ts'
import type { FirstPassPlusConfig, FirstPassPlusRankingOptions } from './settings.ts'
import { type DuplicateStacking, isCollapsedDuplicateGroup } from './stacks.ts'

type Config = FirstPassPlusConfig
type Options = FirstPassPlusRankingOptions

/** Ranks images before they enter the store, and writes the results into them. Nothing else uses these objects yet. */
export function rankNewImages(
  images: readonly Asset[],
  config: Config,
  options?: Options,
  stacking?: DuplicateStacking,
) {
  const scenes = new Map<string, Asset[]>()
  for (const image of images) {
    if (image.sceneId === undefined) continue
    const scene = scenes.get(image.sceneId)
    if (scene) scene.push(image)
    else scenes.set(image.sceneId, [image])
  }
  for (const scene of scenes.values()) {
    const results = rankShownImages(scene, config, options, stacking)
    for (let at = 0; at < scene.length; at++) scene[at]!.firstPassPlusResult = results[at]
  }
}

/**
 * Returns the results for the images of one scene, in the same order. The visible images are ranked among themselves.
 * Hidden members of a stack are classed against them, but get no rank.
 */
export function rankShownImages(
  scene: readonly Asset[],
  config: Config,
  options?: Options,
  stacking?: DuplicateStacking,
): FirstPassPlusResult[] {
  const isHidden = (image: Asset) =>
    !!stacking && !image.isDuplicatePrimary && isCollapsedDuplicateGroup(image.duplicateGroupId, stacking)
  const hidden = scene.filter(isHidden)
  const shown = hidden.length ? scene.filter(image => !isHidden(image)) : scene
  const ranked = rankScene(shown.map(toFirstPassPlusInput), config, options)
  if (!hidden.length) return ranked.map(resultOf)
  const results = new Map(
    [...ranked, ...rankScenesForFirstPassPlus(shown, hidden, config, options)].map(entry => [
      entry.id,
      resultOf(entry),
    ]),
  )
  return scene.map(({ id }) => results.get(id)!)
}
const resultOf = (ranked: RankedImage) => ranked.firstPassPlusResult

/** Returns the results of the hidden stack members only: they have no rank, and none is the best. */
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
