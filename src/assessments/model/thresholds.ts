import { FirstPassPlusAssessmentType as Class } from '../../images/model/verdict.ts'
import type { FirstPassPlusConfig } from './settings.ts'
import { median, sampleStandardDeviation } from './statistics.ts'

/** An image while its scene is being ranked. Its class and rank are changed in place. */
export interface SceneRankingEntry {
  id: string
  context: string
  /** 0 if the image could not be assessed. */
  red: number
  grey: number
  isUnableToAssess: boolean
  assessment: Class
  rank: number
}

/** Sets the classes of the images with the same context by how far they fall below the others. */
export function classifyByScoreThresholds(
  group: readonly SceneRankingEntry[],
  context: string,
  config: FirstPassPlusConfig,
): void {
  const { hardRejectRedThreshold: hardReject, minStdThreshold, redStrictnessFactor, greyStrictnessFactor } = config
  const factors = context === 'unknown' ? config.unknownStdThresholds : config.multiImageStdThresholds
  const assessed = group.filter(entry => !entry.isUnableToAssess)

  const reds = assessed.map(entry => entry.red)
  if (assessed.length === 2) {
    const lower = lowerOfPair(assessed, 'red', config.twoImageStdThresholdRedBase / redStrictnessFactor)
    if (lower) lower.assessment = lower.red < hardReject ? Class.undesirable : Class.belowAverage
  } else {
    const strong = reds.filter(red => red > hardReject)
    const deviation = sampleStandardDeviation(strong)
    const usesCut = assessed.length > 2 && deviation > minStdThreshold
    const cut = usesCut ? median(strong) - (factors.stdFactorRed / redStrictnessFactor) * deviation : hardReject
    for (const entry of assessed)
      if (entry.red < hardReject) entry.assessment = Class.undesirable
      else if (entry.red < cut) entry.assessment = Class.belowAverage
  }
  if (context === 'first' || context === 'second')
    for (const entry of assessed)
      if (entry.assessment === Class.aboveAverage && entry.red < hardReject) entry.assessment = Class.average
  if (assessed.length && assessed.every(entry => entry.assessment === Class.belowAverage)) {
    const highest = Math.max(...reds)
    for (const entry of assessed) if (entry.red === highest) entry.assessment = Class.average
  }

  const candidates = assessed.filter(
    ({ assessment }) => assessment === Class.aboveAverage || assessment === Class.average,
  )
  if (candidates.length === 2) {
    const lower = lowerOfPair(candidates, 'grey', config.twoImageStdThresholdGreyBase / greyStrictnessFactor)
    if (lower) lower.assessment = Class.average
  } else if (candidates.length > 2) {
    const greys = candidates.map(entry => entry.grey)
    const deviation = sampleStandardDeviation(greys)
    const cut = median(greys) - (factors.stdFactorGrey / greyStrictnessFactor) * deviation
    if (deviation > minStdThreshold)
      for (const entry of candidates) if (entry.grey < cut) entry.assessment = Class.average
  }
}

/** Returns the lower of two images if the gap between them is large enough, or if only one of them is below zero. */
function lowerOfPair([a, b]: readonly SceneRankingEntry[], score: 'red' | 'grey', gap: number) {
  const [low, high] = a![score] < b![score] ? [a!, b!] : [b!, a!]
  return high[score] - low[score] > gap || (low[score] < 0 && high[score] > 0) ? low : undefined
}

const blocks: Partial<Record<Class, number>> = {
  [Class.aboveAverage]: 0,
  [Class.average]: 1,
  [Class.unableToAssess]: 2,
  [Class.belowAverage]: 3,
  [Class.undesirable]: 4,
}
const priorities: Record<string, number | undefined> = { first: 1, second: 2, third: 3, unknown: 4 }

/** Ranks the images of one scene by class, context and score, and marks the best one. */
export function rankSceneImages(entries: readonly SceneRankingEntry[]): void {
  const hasMinorContext = entries.some(({ context }) => context === 'unknown' || context === 'third')
  const sorted = entries
    .map(entry => {
      const minor = entry.context === 'third' || (entry.context === 'second' && hasMinorContext)
      const block = blocks[entry.assessment]!
      const score = block < 2 ? entry.grey : block === 2 ? 0 : entry.red
      return { entry, block, priority: priorities[minor ? 'unknown' : entry.context] ?? 999, score }
    })
    .sort(
      (a, b) => a.block - b.block || a.priority - b.priority || b.score - a.score || (a.entry.id < b.entry.id ? -1 : 1),
    )
  sorted.forEach(({ entry }, rank) => {
    entry.rank = rank
    if (rank === 0 && entry.assessment !== Class.undesirable) entry.assessment = Class.best
    else if (entry.assessment === Class.unableToAssess) entry.assessment = Class.average
  })
}
