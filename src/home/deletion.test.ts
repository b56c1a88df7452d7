import { expect, test, vi } from 'vitest'

vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
vi.stubGlobal('tessaryApi', { environment: { platform: 'windows' }, log: { warn() {} } })
vi.stubGlobal('fetch', async (address: string) => new Response(null, { status: address.endsWith('/busy') ? 500 : 204 }))

test('one project that cannot be deleted keeps none of the others', async () => {
  const { appStore } = await import('../app/store.ts')
  const { projectsFetched } = await import('../projects/state.ts')
  const { deleteProjectsNow } = await import('./deletion.ts')
  const ids = ['first', 'busy', 'last']
  appStore.dispatch(projectsFetched({ projects: ids.map(id => ({ id }) as never) }))
  expect(await deleteProjectsNow(ids)).toMatchObject({ status: 500 })
  expect(Object.keys(appStore.getState().projects.projects)).toEqual(['busy'])
})
