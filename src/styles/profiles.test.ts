import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type RunningEngine, startEngine } from '../../test/engine.ts'
import { appStore } from '../app/store.ts'
import { fetchAccountsSuccess } from '../clients/signIn/state.ts'
import { trainingQueries } from '../training/queries.ts'
import { selectCachedProfiles, styleQueries } from './profiles.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
  const { fetch } = globalThis
  vi.stubGlobal('fetch', (address: string, options: RequestInit) =>
    fetch(address.replace('http://localhost:0', engine.address), options),
  )
})
afterAll(() => engine.end())

test('changes to styles show at once and are taken back when the engine refuses them', async () => {
  const { getProfiles, createProfile, updateProfile, deleteProfiles } = styleQueries.endpoints
  const names = () => selectCachedProfiles(appStore.getState()).map(({ name }) => name)
  const stored = async () => (await engine.ask('listStyles', {})).body.map(({ name }) => name)
  const { dispatch } = appStore
  dispatch(fetchAccountsSuccess([{ id: 'a' }] as Parameters<typeof fetchAccountsSuccess>[0]))
  await dispatch(getProfiles.initiate())
  const builtIn = names()
  expect(builtIn).toHaveLength(6)

  const { data: made } = await dispatch(createProfile.initiate({ name: 'Summer' }))
  expect(names()).toEqual([...builtIn, 'Summer'])
  const renamed = dispatch(updateProfile.initiate({ id: made!.id, name: 'Autumn' }))
  expect(names()).toEqual([...builtIn, 'Autumn'])
  await renamed
  expect(await stored()).toEqual([...builtIn, 'Autumn'])

  const { trainProfile } = trainingQueries.endpoints
  const statuses = () => selectCachedProfiles(appStore.getState()).map(({ status }) => status)
  const training = dispatch(trainProfile.initiate({ profileId: made!.id, catalogs: [] }))
  expect(statuses()).toEqual([...builtIn.map(() => 'complete'), 'submitted'])
  expect((await training).error).toMatchObject({ status: 400 })
  expect(statuses()).toEqual([...builtIn.map(() => 'complete'), 'incomplete'])

  const [own] = selectCachedProfiles(appStore.getState())
  const deleted = dispatch(deleteProfiles.initiate([own!.id, made!.id]))
  expect(names()).toEqual(builtIn.slice(1))
  expect((await deleted).error).toMatchObject({ status: 403 })
  await expect.poll(names).toEqual(builtIn)
  expect(await stored()).toEqual(builtIn)
})
