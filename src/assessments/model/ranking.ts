/*
 * Gives each image of a scene a class and a rank. One of three methods is chosen for the scene as
 * a whole, depending on which scores its images have, so scores of different kinds are not
 * compared with each other. The methods by ranking score and by sharpness sort indices, class the
 * scores and put the results back in input order. The method by assessment scores instead builds
 * working entries that the threshold functions fill in. Rank 0 is the first image of a scene.
 */
import { FirstPassPlusAssessmentType as Class, type FirstPassPlusResult } from '../../images/model/verdict.ts'
import {
  defaultFirstPassPlusConfig,
  type FirstPassPlusConfig,
  type FirstPassPlusRankingOptions,
  type Zudav2OvivBucketing,
  zudav2OvivDefaults,
} from './settings.ts'
import { median, sampleStandardDeviation } from './statistics.ts'
import { classifyByScoreThresholds, rankSceneImages } from './thresholds.ts'

/** How important the engine considers the people in an image: "first" matters most. */
export const knownContextTypes = ['first', 'second', 'third'] as const

export interface FirstPassPlusInput {
  id: string
  imageAssessmentScoreRed?: number
  imageAssessmentScoreGrey?: number
  /**
   * An image without a context is grouped as "unknown" when the assessment scores are used, and it
   * keeps a poor scene from getting a best image when the ranking score is used.
   */
  contextType?: string
  sceneRelativeSharpnessScore?: number
  sceneRankingScore?: number
}

export interface RankedImage {
  id: string
  firstPassPlusResult: FirstPassPlusResult
}

/** Classes and ranks the images of one scene. The results are in the order of `images`. */
export function rankScene(
  images: readonly FirstPassPlusInput[],
  config: FirstPassPlusConfig = defaultFirstPassPlusConfig,
  options?: FirstPassPlusRankingOptions,
): RankedImage[] {
  if (!images.length) return []
  // Zero is a valid score here, as only null and undefined count as missing. A single image
  // without a ranking score sends the whole scene on to the other methods.
  if (options?.zudav2OvivEnabled && images.every(image => image.sceneRankingScore != null))
    return rankSceneWithZudav2Oviv(images, options.l2rBucketing)
  // One red or grey score anywhere in the scene is enough to skip sharpness.
  if (images.every(image => image.imageAssessmentScoreRed == null && image.imageAssessmentScoreGrey == null))
    return rankSceneBySharpness(images)
  return rankSceneByImageAssessments(images, config)
}

// ------------------------------------------------------------------------------- by the engine's ranking score

/** A scene of at least this size with important people always gets a best image, however poor all of them are. */
const minSceneSizeForUndesirableBest = 5

export function rankSceneWithZudav2Oviv(
  images: readonly FirstPassPlusInput[],
  bucketing?: Partial<Zudav2OvivBucketing>,
): RankedImage[] {
  const order = highestFirst(images.map(image => image.sceneRankingScore!))
  const classes = bucketZudav2OvivScores(
    images.map(image => image.sceneRankingScore!),
    bucketing,
  )
  const bestDespiteAll =
    images.length >= minSceneSizeForUndesirableBest &&
    images.every(image => (knownContextTypes as readonly unknown[]).includes(image.contextType)) &&
    classes.every(type => type === Class.undesirable)
  // Only the first in rank can become the best. A lone image at -2.3 stays undesirable, while the
  // top one of five such images with known people is promoted. The others keep the class of their
  // score.
  return inOrderGiven(images, order, (at, rank) => ({
    assessmentType: rank === 0 && (bestDespiteAll || classes[at] !== Class.undesirable) ? Class.best : classes[at]!,
    sceneRank: rank,
  }))
}

/** Returns the class of each score within its scene. */
export function bucketZudav2OvivScores(
  scores: readonly number[],
  bucketing: Partial<Zudav2OvivBucketing> = {},
): Class[] {
  const { undesirableFloor, belowStdFactor, averageStdFactor, belowPairGap, averagePairGap, minStd } = {
    ...zudav2OvivDefaults,
    ...bucketing,
  }
  // With one score the gap is NaN, but that score is also the highest, so the gap is not
  // consulted. With two, only the lower one is judged by the gap: 0.6 beside 1 is below average,
  // and 0.75 beside 1 is average.
  if (scores.length <= 2) {
    const gap = Math.abs(scores[0]! - scores[1]!)
    const best = Math.max(...scores)
    return scores.map(score => {
      if (score < undesirableFloor) return Class.undesirable
      const lower = score < best
      if (lower && gap > belowPairGap) return Class.belowAverage
      return lower && gap > averagePairGap ? Class.average : Class.aboveAverage
    })
  }
  // Scores under the floor are left out first, so that hopeless images do not shift the median or
  // widen the spread for the rest.
  const viable = scores.filter(score => score >= undesirableFloor)
  const belowCut = thresholdBelowMedian(viable, belowStdFactor, minStd) ?? undesirableFloor
  // The second cut is measured without the images that the first one removed. For 1, 1.02, 0 and
  // 1.01 the deviation is about 0.51, but once 0 is gone it is 0.01, so the outlier no longer
  // hides differences among the others.
  const keepers = viable.filter(score => score >= belowCut)
  // Without enough spread there is no cut, and no score is below negative infinity, so all keepers
  // are above average.
  const averageCut = thresholdBelowMedian(keepers, averageStdFactor, minStd) ?? Number.NEGATIVE_INFINITY
  return scores.map(score => {
    if (score < undesirableFloor) return Class.undesirable
    if (score < belowCut) return Class.belowAverage
    return score < averageCut ? Class.average : Class.aboveAverage
  })
}

function thresholdBelowMedian(scores: readonly number[], factor: number, minStd: number): number | undefined {
  const highToLow = scores.toSorted((a, b) => b - a)
  const deviation = sampleStandardDeviation(highToLow)
  // Undefined means that the scores are too close together to be split, and each caller supplies
  // its own fallback.
  return deviation > minStd ? median(highToLow) - factor * deviation : undefined
}

// ------------------------------------------------------------------------------- by sharpness alone

function rankSceneBySharpness(images: readonly FirstPassPlusInput[]): RankedImage[] {
  // Negative infinity puts images without a score last, even behind a score of zero.
  const sharpness = images.map(image => image.sceneRelativeSharpnessScore ?? Number.NEGATIVE_INFINITY)
  const scored = images.flatMap((image, at) => (image.sceneRelativeSharpnessScore == null ? [] : [at]))
  // Only real scores are grouped, because a negative infinity would spoil the mean of the scene.
  // The map below leads from the place among the scored images back to the place in the scene.
  const tiers = groupByRelativeSharpness(scored.map(at => sharpness[at]!))
  const tierOf = new Map(scored.map((at, n) => [at, tiers[n]!]))
  return inOrderGiven(images, highestFirst(sharpness), (at, rank) => {
    const tier = tierOf.get(at)
    if (!tier) return { assessmentType: Class.average, sceneRank: rank, isUnableToAssess: true, isFaceless: true }
    return { assessmentType: rank === 0 ? Class.best : sharpnessTierClasses[tier], sceneRank: rank, isFaceless: true }
  })
}

export type SharpnessTier = 'above_average' | 'average' | 'below_average'
export const sharpnessTierClasses = {
  above_average: Class.aboveAverage,
  average: Class.average,
  below_average: Class.belowAverage,
} as const

/** Splits the scores into tiers where they drop, and compares each tier with the whole scene. */
export function groupByRelativeSharpness(
  scores: readonly number[],
  { dropThreshold = 0.06, delta = 0.04 } = {},
): SharpnessTier[] {
  const order = highestFirst(scores)
  const max = scores[order[0]!]!
  // Written as a negation so that it also holds for an empty list, where max is undefined.
  if (!(max > 0)) return scores.map(() => 'average')
  const normalised = order.map(at => scores[at]! / max)
  const overall = mean(normalised)
  const tiers: SharpnessTier[] = []
  // Each round starts where the last group ended, and end moves one further, so a group has at
  // least one score.
  for (let start = 0, end = 1; start < order.length; start = end++) {
    // Neighbours are compared, not the group's first score, so a slow decline such as 1, 0.95, 0.9
    // stays in one group.
    while (end < order.length && normalised[end - 1]! - normalised[end]! <= dropThreshold) end++
    const group = mean(normalised.slice(start, end))
    // For 1, 0.97 and 0.5 the scene's mean is 0.823. The groups have means of 0.985 and 0.5, so
    // they are above and below average. A scene without a drop is one group, equal to the mean,
    // and therefore average.
    const tier = group >= overall + delta ? 'above_average' : group <= overall - delta ? 'below_average' : 'average'
    for (const at of order.slice(start, end)) tiers[at] = tier
  }
  return tiers
}

// ------------------------------------------------------------------------------- by the engine's two assessments

function rankSceneByImageAssessments(
  images: readonly FirstPassPlusInput[],
  config: FirstPassPlusConfig,
): RankedImage[] {
  const entries = images.map(image => {
    const red = image.imageAssessmentScoreRed
    const grey = image.imageAssessmentScoreGrey
    const isUnableToAssess = red == null || grey == null
    return {
      id: image.id,
      context: image.contextType ?? 'unknown',
      red: red ?? 0,
      grey: grey ?? 0,
      isUnableToAssess,
      assessment: isUnableToAssess ? Class.unableToAssess : Class.aboveAverage,
      rank: 0,
    }
  })
  // The groups hold the same objects as entries, so what is written to them here is there for the
  // ranking, which then covers all contexts together. The entries must keep their order, since the
  // results are read from them in sequence.
  for (const [context, group] of Map.groupBy(entries, entry => entry.context))
    classifyByScoreThresholds(group, context, config)
  rankSceneImages(entries)
  return entries.map(({ id, assessment, rank, isUnableToAssess }) => ({
    id,
    firstPassPlusResult: isUnableToAssess
      ? { assessmentType: assessment, sceneRank: rank, isUnableToAssess }
      : { assessmentType: assessment, sceneRank: rank },
  }))
}

// ------------------------------------------------------------------------------- shared

/** Returns the indices from the highest to the lowest score. Equal scores keep their order. */
function highestFirst(scores: readonly number[]): number[] {
  // Two missing scores are both negative infinity, and their difference is NaN, so equality is
  // tested first.
  return scores.map((_, at) => at).sort((a, b) => (scores[a] === scores[b] ? 0 : scores[b]! - scores[a]!))
}

function inOrderGiven(
  images: readonly FirstPassPlusInput[],
  order: readonly number[],
  result: (at: number, rank: number) => FirstPassPlusResult,
): RankedImage[] {
  // The array starts with holes, so the order must contain each index exactly once. For the scores
  // 0.6 and 1 the order is 1, 0: the image at 1 gets rank 0 and is stored back at 1.
  const ranked: RankedImage[] = new Array(images.length)
  order.forEach((at, rank) => {
    ranked[at] = { id: images[at]!.id, firstPassPlusResult: result(at, rank) }
  })
  return ranked
}

function mean(values: readonly number[]): number {
  // An empty list would give NaN. The callers pass at least one value.
  return values.reduce((sum, value) => sum + value, 0) / values.length
}
