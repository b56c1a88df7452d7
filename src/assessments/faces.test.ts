import { beforeAll, expect, test, vi } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { noteKey } from '../core/heldKey.ts'
import { imageAttributesUpdated } from '../images/images.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { activeImageFacesWorkflow, selectActiveImageFaces } from './faces.ts'

const asked: string[] = []
beforeAll(() => {
  vi.stubGlobal('fetch', async (address: string) => {
    const [, id = ''] = /assets\/(\w+)\/faces/.exec(address)!
    asked.push(id)
    const attributes = { xmin: 0.1, xmax: 0.2, ymin: 0.3, ymax: 0.5, background: false }
    return Response.json({ data: [{ type: 'face', id: `face of ${id}`, attributes }] })
  })
})

test('faces are requested for the photograph at which a held key stops, and they turn with it', async () => {
  const store = storeWith({ a: { status: 3 }, b: { status: 3 }, c: { status: 3 } })
  const go = (value: string) =>
    store.dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))
  activeImageFacesWorkflow(store, () => [])
  go('a')
  noteKey({ key: 'ArrowDown', repeat: true })
  for (const id of ['b', 'c']) go(id)
  noteKey({ key: 'ArrowDown' })
  const box = () => selectActiveImageFaces(store.getState())?.map(({ id, x, y }) => ({ id, x, y }))
  await expect.poll(box).toEqual([{ id: 'face of c', x: 0.1, y: 0.3 }])
  expect(asked).toEqual(['a', 'c'])
  // the engine analyses a turned photograph again
  store.dispatch(imageAttributesUpdated([{ id: 'c', attributesToUpdate: { rotation: 90, status: 1 } }]))
  expect(box()).toEqual([{ id: 'face of c', x: 0.5, y: 0.1 }])
})
