/*
 * Runs the people filter against a stubbed engine that fails on demand. A single store goes
 * through the whole sequence: faces fail to load, the engine returns, a rename succeeds, then a
 * rename and a forced reload fail. Each step builds on the state the one before it left, so their
 * order matters.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { peopleQueries, selectPeople } from '../assessments/people.ts'
import { notifyReady } from '../clients/engine/streamState.ts'
import { filterValueAdded } from '../images/images.ts'
import { selectDisplayedImageIds } from './select.ts'
import { peopleWorkflow } from './workflows.ts'

const engine = { answers: true, isGone: false, renames: [] as unknown[] }

beforeAll(() => {
  // A rename is recorded before the failure check, so a refused one is recorded too. The people
  // list is answered before `isGone` is looked at, so that flag breaks only the request for faces.
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    if (method === 'PATCH') engine.renames.push(JSON.parse(body as string).data.attributes.name)
    if (!engine.answers) return Response.json({}, { status: 500 })
    const persons = ['ana', 'ben'].map(id => ({ id, attributes: { name: null, display_face_id: 'f', face_count: 1 } }))
    if (address.endsWith('/people')) return Response.json({ data: persons })
    if (method === 'PATCH') return Response.json({})
    if (engine.isGone) throw new TypeError('Failed to fetch')
    const asked = decodeURIComponent(/people\/(.+)\/faces/.exec(address)![1]!).split(',')
    // Each person asked for gets one face, always on image x, so a filter by ana can show x but
    // never y.
    const faces = asked.map(id => ({
      id: `f-${id}`,
      attributes: { xmin: 0, ymin: 0, xmax: 1, ymax: 1, background: id === 'ben' },
      relationships: { asset: { data: { type: 'asset', id: 'x' } }, person: { data: { type: 'person', id } } },
    }))
    return Response.json({ data: faces })
  })
})

test('a filter by people hides nothing until they are known, and keeps them while the engine is away', async () => {
  const store = storeWith({ x: {}, y: {} }, { flags: { faceEmbeddingV2: { enabled: true } } })
  const shown = () => selectDisplayedImageIds(store.getState()).join()
  peopleWorkflow(store)
  engine.isGone = true // the engine stops in the middle of its answer
  store.dispatch(filterValueAdded({ filterType: 'SHOW_BY_PERSON', filterParam: 'ana' }))
  const selectReading = peopleQueries.endpoints.getPeople.select('p')
  // The workflow loads in the background, so the test polls until the error has reached the store.
  await expect.poll(() => selectReading(store.getState()).isError).toBe(true)
  expect(shown()).toBe('x,y')
  engine.isGone = false
  notifyReady()
  await expect.poll(shown).toBe('x')

  const names = () => selectPeople(store.getState()).map(({ name }) => name)
  const rename = (name: string) =>
    store.dispatch(peopleQueries.endpoints.renamePerson.initiate({ projectId: 'p', personId: 'ana', name }))
  await rename(' Ana ')
  // The name is sent trimmed. The stub lists both persons with a null name, so 'Ana' cannot come
  // from a fresh list.
  expect([engine.renames, names()]).toEqual([['Ana'], ['Ana', null]])

  engine.answers = false
  await rename('Anna')
  expect(names()).toEqual(['Ana', null])
  // This reload gets status 500, yet the people read earlier must go on serving the filter.
  await store.dispatch(peopleQueries.endpoints.getPeople.initiate('p', { forceRefetch: true }))
  expect(shown()).toBe('x')
})
