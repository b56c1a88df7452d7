import { posix } from 'node:path'
import { expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { provideStore } from '../../core/store.ts'
import { setProjectAssetCount } from '../../projects/state.ts'
import { selectAppliedPresetIds, selectStyleIdForImage } from '../../styles/select.ts'
import { noPresetId, preEditActions } from '../../styles/state.ts'
import { keepPresets, keepPresetsOfCopies, rememberPresets } from './keptPresets.ts'

const listed = vi.hoisted(() => ['a'])
vi.mock('../../clients/engine/assets.ts', () => ({
  readAssets: async () => ({ data: { data: listed.map(id => ({ id, attributes: { path: `/shoot/${id}` } })) } }),
}))
vi.mock('../../clients/engine/request.ts', () => ({
  request: async () => ({ data: { warm_styles: [{ style_id: 'warm' }], images: { a: 'warm' } } }),
}))
Object.assign(tessaryApi, { fileHelper: { path: posix } })

test('two photographs with the same name in different folders keep their own presets', () => {
  const store = storeWith({ a: {}, b: {} })
  provideStore(store)
  const give = (assetId: string, styleId: string) =>
    store.dispatch(
      preEditActions.setActivePreset({ projectId: 'p', styleId, assetId, selectedAssetIds: [assetId, 'another'] }),
    )
  give('a', 'warm')
  give('b', 'grey')
  const at = (id: string, path: string) => ({ id, path, isRaw: true })
  const files = [at('a', '/shoot/one/IMG_1.CR3'), at('b', '/shoot/two/IMG_1.CR3')]
  const arrived = [at('a', '/out/IMG_1.CR3'), at('b', '/out/IMG_1_1.CR3')]
  expect([...rememberPresets('p', files)(arrived)]).toEqual([
    ['/out/IMG_1', 'warm'],
    ['/out/IMG_1_1', 'grey'],
  ])
  const chosenInForm = rememberPresets('p', files, 'mono')(arrived)
  expect([...chosenInForm.values()]).toEqual(['mono', 'mono'])

  keepPresetsOfCopies('p', [{ ...at('copy', '/shoot/best/IMG_1.CR3'), original: 'b' }])
  expect(selectStyleIdForImage(store.getState(), 'copy'), 'within the shoot').toBe('grey')
})

test('photographs that are shipped into the same shoot again have their present presets there, or none', async () => {
  const store = storeWith({ a: {}, b: {} })
  provideStore(store)
  const presetIds = ['warm', 'grey']
  store.dispatch(preEditActions.seedAppliedPresets({ projectId: 'p', presetIds, primaryId: noPresetId }))
  for (const preset of [...presetIds, noPresetId]) {
    await keepPresets('p', new Map([['/shoot/a', preset]]))
    expect(selectStyleIdForImage(store.getState(), 'a')).toBe(preset)
  }

  const kept = keepPresets('p', new Map([['/shoot/b', 'grey']]))
  listed.push('b')
  store.dispatch(setProjectAssetCount({ projectId: 'p', assetCount: 2 }))
  await kept
  expect(selectStyleIdForImage(store.getState(), 'b'), 'listed later').toBe('grey')

  const lost = keepPresets('p', new Map([['/shoot/c', 'grey']]), Date.now())
  listed.push('c')
  store.dispatch(setProjectAssetCount({ projectId: 'p', assetCount: 3 }))
  await lost
  expect(selectStyleIdForImage(store.getState(), 'c'), 'another one, much later').toBe(noPresetId)
})

test('a shoot that was not opened since signing in keeps its presets when photographs are shipped into it', async () => {
  const store = storeWith({ a: {}, b: {} })
  provideStore(store)
  await keepPresets('p', new Map([['/shoot/b', 'grey']]))
  expect(selectAppliedPresetIds(store.getState(), 'p')).toEqual(['warm', 'grey'])
  expect(['a', 'b'].map(id => selectStyleIdForImage(store.getState(), id))).toEqual(['warm', 'grey'])
})
