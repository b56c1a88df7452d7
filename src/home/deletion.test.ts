import { expect, test, vi } from 'vitest'
import { appStore } from '../app/store.ts'
import { readProjects } from '../projects/requests.ts'
import { deleteProjectsNow } from './deletion.ts'

const ids = ['first', 'busy', 'last']
const held = new Set(ids)
const listed = () => ({ data: [...held].map(id => ({ type: 'project', id, attributes: { status: 0 } })) })
vi.stubGlobal('fetch', async (address: string, { method }: { method: string }) => {
  if (method === 'GET') return Response.json(listed())
  const id = address.split('/').at(-1)!
  return new Response(null, { status: id !== 'busy' && held.delete(id) ? 204 : 500 })
})

test('if one project cannot be deleted, those deleted before it do not return', async () => {
  await readProjects()
  expect(await deleteProjectsNow(ids)).toMatchObject({ status: 500 })
  await expect.poll(() => Object.keys(appStore.getState().projects.projects)).toEqual(['busy', 'last'])
})
