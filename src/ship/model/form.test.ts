import { describe, expect, test } from 'vitest'
import type { Profile } from '../../styles/profiles.ts'
import { noPresetId } from '../../styles/state.ts'
import { computeDestinationRelationship } from './destination.ts'
import { editFor, initialShipValues, preEditShipSeed, rememberedOf, validateShipForm } from './form.ts'
import type { ShipFormValues } from './formValues.ts'
import type { EditingProgramId } from './programs.ts'
import { chooseStyle, keepsOwnPresets, leadWithStyle, mainPresetId, stylesFor } from './styleChoice.ts'

const style = (id: string, modelId = 'new') => ({ id, modelId }) as Profile
const [warm, cool, grey] = ['warm', 'cool', 'grey'].map(id => style(id)) as [Profile, Profile, Profile]
const counts = {
  SHOW_BY_RATING: [
    { value: 5, count: 3 },
    { value: 4, count: 0 },
  ],
}
const opening = { remembered: {}, counts, selectedCount: 0, profiles: [warm, cool, grey], defaultProfile: warm }

describe('initial values of the form', () => {
  test('a new shoot has no filters, and uses the default style once editing is on', () => {
    const values = initialShipValues({ ...opening, selectedCount: 3 })
    expect(values.imageSelection).toMatchObject({ imageSelectionMode: 'filters', filters: {} })
    expect(values.edit).toMatchObject({ toggledOn: false, selectedProfiles: [] })
    const editing = initialShipValues({ ...opening, remembered: { edit: { toggledOn: true } } })
    expect(editing.edit.selectedProfiles).toEqual([warm])
  })

  test('a shoot keeps its last values, without filters that match nothing, and with current styles', () => {
    const left = initialShipValues(opening)
    left.imageSelection.filters = {
      SHOW_BY_RATING: { type: 'SHOW_BY_RATING', param: [5, 4] },
      SHOW_BY_COLOR: { type: 'SHOW_BY_COLOR', param: ['Red'] },
    }
    left.edit.selectedProfiles = [style('cool', 'old'), style('gone')]
    Object.assign(left.copyMove, { toggledOn: true, destination: '/backup', destinationRelationship: 'child' })
    const { everywhere, ofProject } = rememberedOf(left)
    const values = initialShipValues({ ...opening, remembered: everywhere, ofProject, selectedCount: 2 })
    expect(values.imageSelection).toEqual({
      imageSelectionMode: 'selected',
      filters: { SHOW_BY_RATING: { type: 'SHOW_BY_RATING', param: [5] } },
      shipFilterMethod: 'any',
    })
    expect(values.edit.selectedProfiles).toEqual([cool])
    expect(values.copyMove).toMatchObject({ toggledOn: true, destination: '/backup', destinationRelationship: 'none' })
  })

  const preEditSeed = preEditShipSeed([warm, cool, grey], ['warm', 'cool'], new Map([['cool', 9]]))
  const requested = { ofProject: { edit: { selectedProfiles: [grey], isWished: true } } }
  const last = { ofProject: { edit: { selectedProfiles: [grey] } } }
  test.each([
    ['the styles of the photographs', { preEditSeed, newStyle: warm, ...last }, [cool, warm]],
    ['the requested style', { preEditSeed, newStyle: warm, ...requested }, [grey]],
    ['a new style, if no photograph has one', { newStyle: warm, ...last }, [warm]],
  ])('the form opens with %s', (_, given, selectedProfiles) => {
    const remembered = { edit: { toggledOn: true } }
    expect(initialShipValues({ ...opening, remembered, ...given }).edit).toMatchObject({
      toggledOn: true,
      selectedProfiles,
    })
  })

  test('a new style is suggested for all photographs, in the program that can show it', () => {
    const remembered = { program: { shipTo: 'captureOne' } } as const
    expect(initialShipValues({ ...opening, newStyle: grey, remembered })).toMatchObject({
      program: { shipTo: 'lightroomClassic' },
      imageSelection: { imageSelectionMode: 'all' },
      edit: { toggledOn: true },
    })
  })
})

describe('each photograph opens in its own preset', () => {
  const profiles = [warm, cool, grey]
  const openIn = (shipTo: EditingProgramId, shown: Record<string, number>) =>
    initialShipValues({
      ...opening,
      remembered: { program: { shipTo } },
      preEditSeed: preEditShipSeed(profiles, ['warm', 'cool'], new Map(Object.entries(shown))),
      ofProject: { edit: { selectedProfiles: [warm, grey] } },
    }).edit
  const ids = ({ selectedProfiles }: ShipFormValues['edit']) => selectedProfiles.map(({ id }) => id)

  test.each<[string, EditingProgramId, Record<string, number>, string[], boolean, string | undefined]>([
    ['one preset', 'lightroomClassic', { cool: 17 }, ['cool', 'warm'], true, 'cool'],
    [
      'one preset for some photographs',
      'lightroomClassic',
      { [noPresetId]: 16, cool: 1 },
      ['cool', 'warm'],
      true,
      undefined,
    ],
    ['several', 'lightroomCC', { warm: 1, cool: 9 }, ['cool', 'warm'], true, undefined],
    ['none', 'lightroomClassic', { [noPresetId]: 17 }, ['warm', 'grey'], false, 'warm'],
    ['none, with a program that takes only one', 'lightroomCC', { [noPresetId]: 17 }, ['warm'], false, 'warm'],
    ['a deleted preset', 'lightroomClassic', { gone: 17 }, ['warm', 'grey'], false, 'warm'],
  ])('%s', (_, shipTo, shown, selected, keeps, main) => {
    const edit = openIn(shipTo, shown)
    expect([ids(edit), keepsOwnPresets(edit), mainPresetId(edit)]).toEqual([selected, keeps, main])
  })

  test('presets apply until another is chosen for all or one is removed', () => {
    const edit = openIn('lightroomClassic', { cool: 9, warm: 1, [noPresetId]: 1 })
    const afterwards = (changes: object) => {
      const changed = { ...edit, ...changes }
      return [keepsOwnPresets(changed), ids(changed).join()]
    }
    expect(afterwards(chooseStyle(edit, grey)), 'one more is a snapshot').toEqual([true, 'cool,warm,grey'])
    expect(afterwards(chooseStyle(edit, warm))).toEqual([false, 'cool'])
    expect(afterwards(leadWithStyle(edit, warm))).toEqual([false, 'warm,cool'])
    expect(editFor('lightroomCC', { ...edit, ...leadWithStyle(edit, warm) }).selectedProfiles).toEqual([warm])
  })

  test.each<[string, EditingProgramId, string[], Profile[]]>([
    ['all are there as snapshots', 'lightroomClassic', ['cool'], profiles],
    ['without snapshots, only those that photographs have', 'lightroomCC', ['cool'], [cool]],
    ['one takes away the earlier presets of photographs that have none now', 'lightroomCC', [], [warm]],
  ])('%s', (_, shipTo, own, sent) =>
    expect(stylesFor(shipTo, profiles, new Map(own.map(id => [`image in ${id}`, id])))).toEqual(sent),
  )
})

test('only visible fields can have errors', () => {
  const values = initialShipValues(opening)
  values.program.catalogSelectionMode = 'new-catalog'
  values.copyMove.toggledOn = true
  expect(validateShipForm(values, true)).toMatchObject({
    program: { newCatalogDirPath: expect.any(String), newCatalogName: expect.any(String) },
    copyMove: { destination: expect.any(String) },
  })
  values.copyMove.destination = '/there'
  expect(validateShipForm(values, false)).toBeUndefined()
  values.copyMove.destinationRelationship = 'self'
  expect(validateShipForm(values, false)).toEqual({ copyMove: { destinationRelationship: expect.any(String) } })
})

test.each([
  ['/photos/wedding', 'self'],
  ['/photos/wedding/', 'self'],
  ['/photos/wedding/best', 'child'],
  ['/photos', 'parent'],
  ['/photos/wedding-best', 'sibling'],
  ['/', 'none'],
  ['/backup/wedding', 'none'],
])('%s is "%s" to the folder of the shoot', (destination, relationship) =>
  expect(computeDestinationRelationship(destination, '/photos/wedding')).toBe(relationship),
)
