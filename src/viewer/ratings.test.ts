import { beforeAll, expect, test, vi } from 'vitest'
import { smallDocument } from '../../test/smallProject.ts'

beforeAll(() => {
  vi.stubGlobal('Worker', EventTarget) // no picture is decoded here
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
  vi.stubGlobal('tessaryApi', { environment: { platform: 'windows' }, log: console })
  vi.stubGlobal('fetch', async () => Response.json({}))
})

test('a key decides about what is selected and shown, never about what a filter hides', async () => {
  const { projectActivated } = await import('../core/actions.ts')
  const { appStore } = await import('../app/store.ts')
  const { projectsFetched } = await import('../projects/state.ts')
  const { filterValueAdded, imagesFetched } = await import('../images/images.ts')
  const { rateSelectedImages } = await import('./ratings.ts')
  const { selectAllImages } = await import('../images/select.ts')
  const { setActiveImageId } = await import('../images/viewer.ts')
  const { dispatch, getState } = appStore
  const ratings = () => Array.from(selectAllImages(getState()), ({ rating }) => rating)
  dispatch(projectsFetched({ projects: [{ id: 'p' } as never] }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ a: {}, b: { rating: 4 }, c: {} }) }))
  const selection = ['a', 'b']
  dispatch(setActiveImageId({ value: 'a', trigger: 'click', navigationType: 'adhoc', selection }))
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: null }))
  rateSelectedImages(2)
  expect(ratings()).toEqual([2, 4, null])
  rateSelectedImages(5)
  expect(ratings()).toEqual([2, 4, null])
})
