import { expect, test, vi } from 'vitest'
import { smallDocument } from '../../../test/smallProject.ts'

test('a new project is read from where the photographer looks, and keeps what is found meanwhile', async () => {
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
  vi.stubGlobal('tessaryApi', { environment: { platform: 'windows' }, log: console })
  vi.stubGlobal('localStorage', { getItem: () => null })
  const { appStore } = await import('../../app/store.ts')
  const { projectActivated } = await import('../../core/actions.ts')
  const { imageAttributesUpdated, imagesFetched } = await import('../../images/images.ts')
  const { selectImage } = await import('../../images/select.ts')
  const { setActiveImageId } = await import('../../images/viewer.ts')
  const { projectsFetched } = await import('../../projects/state.ts')
  const { metadataReadAheadWorkflow } = await import('./metadataReadAhead.ts')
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
  const images = smallDocument({ a: unread, b: unread, c: unread, d: unread, e: { status: 1 } })
  dispatch(projectsFetched({ projects: [{ id: 'p', status: 1 } as never] }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images }))
  metadataReadAheadWorkflow(appStore)
  dispatch(setActiveImageId({ value: 'c', trigger: 'click', navigationType: 'adhoc' }))
  await expect.poll(() => asked.join('')).toBe('cdba')
  dispatch(setActiveImageId({ value: 'b', trigger: 'click', navigationType: 'adhoc' }))
  await expect.poll(() => asked.join('')).toBe('cdbad') // once more what failed, nothing that has been read
  expect(selectImage(getState(), 'c')).toMatchObject({ rating: 3, status: 3 })
})
