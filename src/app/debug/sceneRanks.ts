import type { Asset } from '../../images/model/image.ts'

type Ranked = Pick<Asset, 'sceneId' | 'firstPassPlusResult'>
type Issue = 'nonSequentialRanks' | 'duplicateRanks' | 'multipleBest'

/** A scene with contradictory ranks. */
export interface FirstPassSceneRankIssue {
  sceneId: string
  images: number
  graded: number
  bestCount: number
  issues: Issue[]
  ranks: string
}

export function checkFirstPassSceneRanks(images: Iterable<Ranked>): FirstPassSceneRankIssue[] {
  const scenes = Map.groupBy(images, ({ sceneId }) => sceneId)
  return [...scenes].flatMap(([sceneId, scene]) => {
    if (sceneId === undefined) return []
    const ranks = scene.flatMap(image => image.firstPassPlusResult?.sceneRank ?? []).sort((a, b) => a - b)
    if (!ranks.length) return []
    const bestCount = scene.filter(image => image.firstPassPlusResult?.assessmentType === 'bestInScene').length
    const issues: Issue[] = []
    if (ranks.some((rank, place) => rank !== place)) issues.push('nonSequentialRanks')
    if (new Set(ranks).size < ranks.length) issues.push('duplicateRanks')
    if (bestCount > 1) issues.push('multipleBest')
    if (!issues.length) return []
    return { sceneId, images: scene.length, graded: ranks.length, bestCount, issues, ranks: ranks.join() }
  })
}
