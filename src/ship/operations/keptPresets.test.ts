/*
 * Checks that presets follow photographs into another folder and that photographs already there
 * keep theirs. Each test puts its own store in place with provideStore before it calls the
 * functions, because they read the shared store. Two mocks stand in for the engine: one lists
 * photographs from an array that a test can extend, the other answers with stored presets. The
 * array is not reset, so later tests see what earlier ones added.
 */
import { posix } from 'node:path'
import { expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { provideStore } from '../../core/store.ts'
import { setProjectAssetCount } from '../../projects/state.ts'
import { selectAppliedPresetIds, selectStyleIdForImage } from '../../styles/select.ts'
import { noPresetId, preEditActions } from '../../styles/state.ts'
import { keepPresets, keepPresetsOfCopies, rememberPresets } from './keptPresets.ts'

/**
 * Hoisted, because the vi.mock factories are moved above the imports and could not use an ordinary
 * constant. Paths follow from the ids: 'a' is at /shoot/a.
 */
const listed = vi.hoisted(() => ['a'])
vi.mock('../../clients/engine/assets.ts', () => ({
  readAssets: async () => ({ data: { data: listed.map(id => ({ id, attributes: { path: `/shoot/${id}` } })) } }),
}))
vi.mock('../../clients/engine/request.ts', () => ({
  request: async () => ({ data: { warm_styles: [{ style_id: 'warm' }], images: { a: 'warm' } } }),
}))
Object.assign(tessaryApi, { fileHelper: { path: posix } })

test('two photographs with the same name in different folders keep their own presets', async () => {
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
  expect([...(await rememberPresets('p', files, { destination: '/out' }))(arrived)]).toEqual([
    ['/out/IMG_1', 'warm'],
    ['/out/IMG_1_1', 'grey'],
  ])

  // The copy has a new id, so its preset is found through original. It gets grey from 'b',
  // although 'a' has the same file name.
  keepPresetsOfCopies('p', [{ ...at('copy', '/shoot/best/IMG_1.CR3'), original: 'b' }])
  expect(selectStyleIdForImage(store.getState(), 'copy'), 'within the shoot').toBe('grey')
})

const brought = (id: string, styleId: string) => new Map([[`/shoot/${id}`, styleId]])

// The columns are the word for the title, the preset in the first shoot, the options and the
// expected preset. Undefined means that nothing was chosen, so grey stays even for an edited
// photograph, while noPresetId is a choice and replaces it.
test.each([
  ['copied', 'warm', {}, 'grey'],
  ['edited', undefined, { isEdited: true }, 'grey'],
  ['edited', 'warm', { isEdited: true }, 'warm'],
  ['edited', noPresetId, { isEdited: true }, noPresetId],
  ['edited with one for all', 'warm', { isEdited: true, presetForAll: 'mono' }, 'mono'],
])(
  'a photograph in grey that is %s into its shoot again from one where it has %s',
  async (_, first, edit, expected) => {
    const store = storeWith({ a: {} })
    provideStore(store)
    store.dispatch(preEditActions.seedAppliedPresets({ projectId: 'p', presetIds: ['grey'], primaryId: noPresetId }))
    store.dispatch(preEditActions.setActivePreset({ projectId: 'p', styleId: 'grey', assetId: 'a' }))
    if (first)
      store.dispatch(preEditActions.setActivePreset({ projectId: 'first', styleId: first, assetId: 'original' }))
    const file = { id: 'original', path: '/first/a.CR3', isRaw: true }
    const presetsOf = await rememberPresets('first', [file], { destination: '/shoot', ...edit })
    await keepPresets('p', presetsOf([{ ...file, path: '/shoot/a.CR3' }]))
    expect(selectStyleIdForImage(store.getState(), 'a')).toBe(expected)
  },
)

test('photographs that are shipped into a known shoot have their presets there as soon as they are listed', async () => {
  const store = storeWith({ a: {}, b: {} })
  provideStore(store)
  store.dispatch(preEditActions.seedAppliedPresets({ projectId: 'p', presetIds: ['warm'], primaryId: noPresetId }))
  const kept = keepPresets('p', brought('b', 'grey'))
  // By now keepPresets has requested the list without 'b', since it runs without a pause up to
  // that point. The new count below makes it read again.
  listed.push('b')
  store.dispatch(setProjectAssetCount({ projectId: 'p', assetCount: 2 }))
  await kept
  expect(selectStyleIdForImage(store.getState(), 'b')).toBe('grey')

  // The deadline is the present moment, so the changed count ends the wait without a second read.
  const lost = keepPresets('p', brought('c', 'grey'), Date.now())
  listed.push('c')
  store.dispatch(setProjectAssetCount({ projectId: 'p', assetCount: 3 }))
  await lost
  expect(selectStyleIdForImage(store.getState(), 'c'), 'another one, much later').toBe(noPresetId)
})

test('a shoot that was not opened since signing in keeps its presets when photographs are shipped into it', async () => {
  const store = storeWith({ a: {}, b: {} })
  provideStore(store)
  // Nothing is seeded here, so 'warm' has to come from the mocked answer. 'b' is listed already,
  // because the previous test added it.
  await keepPresets('p', brought('b', 'grey'))
  expect(selectAppliedPresetIds(store.getState(), 'p')).toEqual(['warm', 'grey'])
  expect(['a', 'b'].map(id => selectStyleIdForImage(store.getState(), id))).toEqual(['warm', 'grey'])
})
