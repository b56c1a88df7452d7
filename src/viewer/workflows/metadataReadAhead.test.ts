/*
 * Runs the read-ahead on the app's store with a stubbed fetch that notes the order of the
 * requests. The stub also changes an image's status while its request is under way, so the end of
 * the test can show that both changes survive. Project and images are in the store before the
 * active image is set, because the workflow looks for its neighbours then.
 */
import { expect, test, vi } from 'vitest'
import { smallDocument } from '../../../test/smallProject.ts'
import { appStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { imageAttributesUpdated, imagesFetched } from '../../images/images.ts'
import { selectImage } from '../../images/select.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { projectsFetched } from '../../projects/state.ts'
import { metadataReadAheadWorkflow } from './metadataReadAhead.ts'

test('a new project is read around the active image first, and keeps what is found meanwhile', async () => {
  const { dispatch, getState } = appStore
  const asked: string[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    const id = address.split('/').at(-2)!
    asked.push(id)
    dispatch(imageAttributesUpdated([{ id, attributesToUpdate: { status: 2 } }]))
    if (id === 'd') return Response.json({}, { status: 500 })
    return Response.json({ data: { type: 'metadata', id, attributes: { rating: 3, status: 1 } } })
  })

  const unread = { status: 0 }
  // With c active, the offsets 0, 1, -1, 2, -2 lead to c, d, b, e, a, and e is skipped for its
  // status 1.
  const images = smallDocument({ a: unread, b: unread, c: unread, d: unread, e: { status: 1 } })
  dispatch(projectsFetched({ projects: [{ id: 'p', status: 1 } as never] }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images }))
  metadataReadAheadWorkflow(appStore)
  dispatch(setActiveImageId({ value: 'c', trigger: 'click', navigationType: 'adhoc' }))
  await expect.poll(() => asked.join('')).toBe('cdba')
  dispatch(setActiveImageId({ value: 'b', trigger: 'click', navigationType: 'adhoc' }))
  await expect.poll(() => asked.join('')).toBe('cdbad') // only the failed one again
  // The 2 was stored during the request and the read adds 1, so 2 | 1 gives 3.
  expect(selectImage(getState(), 'c')).toMatchObject({ rating: 3, status: 3 })
})
