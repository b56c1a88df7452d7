import { expect, test } from 'vitest'
import { checkFirstPassSceneRanks } from './sceneRanks.ts'

test.each([
  ['in order', [0, 1, 2], 1, undefined],
  ['with a duplicate', [0, 1, 1], 1, 'nonSequentialRanks,duplicateRanks'],
  ['without the first one', [1, 2], 1, 'nonSequentialRanks'],
  ['with two best images', [0, 1], 2, 'multipleBest'],
  ['that are unknown', [], 2, undefined],
])('ranks %s', (_, ranks, best, issues) => {
  const images = Array.from({ length: Math.max(ranks.length, best) }, (_, at) => ({
    sceneId: 's',
    firstPassPlusResult: {
      sceneRank: ranks[at],
      assessmentType: at < best ? ('bestInScene' as const) : ('average' as const),
      isUnableToAssess: false,
    },
  }))
  expect(checkFirstPassSceneRanks(images as Parameters<typeof checkFirstPassSceneRanks>[0])[0]?.issues.join()).toBe(
    issues,
  )
})
