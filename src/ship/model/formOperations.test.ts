import { expect, test } from 'vitest'
import type { Profile } from '../../styles/profiles.ts'
import { initialShipValues } from './form.ts'
import { shipOperations } from './formOperations.ts'

const [warm, grey] = ['warm', 'grey'].map(id => ({ id, name: id }) as Profile) as [Profile, Profile]
const given = { profiles: [warm, grey], programPath: '', imageIds: ['a'], toShipCount: 1, onEdited() {} }
const values = () => initialShipValues({ remembered: {}, counts: {}, selectedCount: 0, profiles: [] })

test.each([
  ['copies files before anything else', false, ['copy', 'edit', 'ship'], ['cameraRaw', 'snapshot']],
  [
    'the plug-in adds all styles after the import',
    true,
    ['copy', 'edit', 'ship', 'applySnapshots'],
    ['snapshot', 'snapshot'],
  ],
])('%s', (_, isPluginThere, types, outputs) => {
  const chosen = values()
  Object.assign(chosen.copyMove, { toggledOn: true, destination: '/out' })
  const operations = shipOperations(chosen, { ...given, isPluginThere })
  expect(operations.map(({ type }) => type)).toEqual(types)
  const edit = operations.find(({ type }) => type === 'edit')
  expect(edit).toMatchObject({ editProfiles: outputs.map(output => ({ output })) })
  expect(operations[0], 'the new shoot shows what the files open with').toMatchObject({
    isEdited: true,
    presetForAll: 'warm',
  })
  const [copy] = shipOperations(chosen, { ...given, isPluginThere, ownPresets: new Map([['a', 'grey']]) })
  expect(copy).toMatchObject({ isEdited: true, presetForAll: undefined })
})

test('a new catalog gets a folder of the same name', () => {
  const chosen = values()
  Object.assign(chosen.program, {
    catalogSelectionMode: 'new-catalog',
    newCatalogDirPath: '/Users/a/Pictures',
    newCatalogName: 'Wedding',
  })
  expect(shipOperations(chosen, { ...given, profiles: [], isPluginThere: true })).toMatchObject([
    { type: 'ship', lrCatalogPath: '/Users/a/Pictures/Wedding/Wedding.lrcat', shouldCreateCatalog: true },
  ])
})
