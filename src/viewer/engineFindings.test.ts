/*
 * Checks that ratings which the engine reads from files do not overwrite what the user does while
 * they wait in the queue.
 */
import { expect, test } from 'vitest'
import { projectActivated } from '../core/actions.ts'
import { undo } from '../core/history.ts'
import { recordOf } from '../core/records.ts'
import { appStore } from '../core/store.ts'
import { imageUpdates, imageUpdatesWorkflow } from './engineFindings.ts'
import { imagesFetched, imagesMetadataChanged } from './images.ts'

test('a star given while the engine reads the files stays, and so does its undo', () => {
  imageUpdatesWorkflow()
  const { dispatch, getState } = appStore
  const attributes = { path: '/a', file_types: ['JPG'], color: '' as const, tagged: false, hide: false, status: 0 }
  const data = ['a', 'b'].map(id => ({ type: 'asset' as const, id, attributes: { ...attributes, rating: 0 } }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: { data } }))
  // Queues the same rating for both images without applying it, so that the next step happens in
  // between.
  const read = (rating: 1 | 2) => {
    for (const id of ['a', 'b']) imageUpdates.queue({ id, attributesToUpdate: { rating, status: 1 } })
  }
  const ratings = () => ['a', 'b'].map(id => recordOf(getState().images.images, id)!.rating)

  read(1)
  dispatch(imagesMetadataChanged({ update: [{ id: 'a', rating: 5 }] }))
  imageUpdates.flush()
  // The queued 1 reaches only b, because a was given its star in the meantime.
  expect(ratings()).toEqual([5, 1])

  read(2)
  dispatch(undo())
  imageUpdates.flush()
  // The undo returns a to no rating, and the waiting 2 does not replace that. Nobody touched b, so
  // it takes the 2.
  expect(ratings()).toEqual([null, 2])
})
