/*
 * Runs the selector on a small store of four photographs, first with scenes ready and then
 * without.
 */
import { expect, test } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { imagesViewed, projectsFetched } from '../../projects/state.ts'
import { selectFinStatistics } from './finStatistics.ts'

test('counts viewed and rated photographs and scenes, once there are scenes', () => {
  const store = storeWith({
    starred: { scene: 's', rating: 3, focus_score: 8 },
    plain: { scene: 's', focus_score: 4 },
    rejected: { scene: 't', hide: true },
    damaged: {},
  })
  // The last id belongs to no photograph in the store, so only two count as viewed.
  store.dispatch(imagesViewed({ projectId: 'p', imageIds: ['starred', 'plain', 'deleted since'] }))
  // The image without a scene adds a third one to s and t. The rating and the rejection each count
  // as rated, in different scenes. The average is (8 + 4 + 0 + 0) / 4 = 3.
  expect(selectFinStatistics(store.getState())).toEqual({
    imagesCount: 4,
    imagesViewedCount: 2,
    imagesRatedCount: 2,
    scenesCount: 3,
    scenesRatedCount: 2,
    averageFocusScore: 3,
  })
  // With this status the scenes aren't ready, so their count falls to 0 while the rated images
  // stay.
  store.dispatch(projectsFetched({ projects: [{ id: 'p', status: 3 } as never] }))
  expect(selectFinStatistics(store.getState())).toMatchObject({ imagesRatedCount: 2, scenesCount: 0 })
})
