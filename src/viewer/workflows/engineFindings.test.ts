/*
 * Runs the queue of engine findings and the batching of found images against the real app store,
 * which both tests share. The first test flushes the queue by hand, to fix the moment at which
 * findings meet a decision of the photographer; the second waits for the timer.
 */
import { expect, test } from 'vitest'
import { appStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { recordOf } from '../../core/records.ts'
import { undo } from '../../images/history.ts'
import { imagesFetched, imagesMetadataChanged } from '../../images/images.ts'
import { addFoundImage, imageUpdates, imageUpdatesWorkflow } from './engineFindings.ts'

test('a rating that is given while the engine reads the files stays, and so does its undo', () => {
  imageUpdatesWorkflow()
  const { dispatch, getState } = appStore
  const attributes = { path: '/a', file_types: ['JPG'], color: '' as const, tagged: false, hide: false, status: 0 }
  const data = ['a', 'b'].map(id => ({ type: 'asset' as const, id, attributes: { ...attributes, rating: 0 } }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: { data } }))
  const read = (rating: 1 | 2) => {
    for (const id of ['a', 'b']) imageUpdates.queue({ id, attributesToUpdate: { rating, status: 1 } })
  }
  const ratings = () => ['a', 'b'].map(id => recordOf(getState().images.images, id)!.rating)

  read(1)
  // The decision removes the queued rating of a, and only that one, so the flush still gives b its
  // 1.
  dispatch(imagesMetadataChanged({ update: [{ id: 'a', rating: 5 }] }))
  imageUpdates.flush()
  expect(ratings()).toEqual([5, 1])

  read(2)
  // Undo counts as a decision as well: a goes back to having no rating, and the queued 2 for it is
  // dropped, while b takes its 2.
  dispatch(undo())
  imageUpdates.flush()
  expect(ratings()).toEqual([null, 2])
})

test('images that come one by one are added together, separately for each project', async () => {
  const { dispatch, getState } = appStore
  const found = (id: string) => ({
    type: 'asset' as const,
    id,
    attributes: { path: id, file_types: ['JPG'], rating: 0, color: '' as const, tagged: false, hide: false, status: 0 },
  })
  dispatch(projectActivated({ id: 'new' }))
  let changes = 0
  const stop = appStore.subscribe(() => changes++)
  for (const id of ['x', 'y', 'z']) addFoundImage('new', found(id))
  addFoundImage('other', found('o'))
  // One change for x, y and z, flushed as soon as an image of another project arrives, and one for
  // o when the timer fires.
  await expect.poll(() => changes).toBe(2)
  stop()
  expect(getState().images.images.ids).toEqual(['x', 'y', 'z'])
})
