import { describe, expect, test } from 'vitest'
import type { Profile } from '../../styles/profiles.ts'
import { computeDestinationRelationship } from './destination.ts'
import { initialShipValues, rememberedOf, validateShipForm } from './form.ts'

const style = (id: string, modelId = 'new') => ({ id, modelId }) as Profile
const [warm, cool, grey] = ['warm', 'cool', 'grey'].map(id => style(id)) as [Profile, Profile, Profile]
const counts = {
  SHOW_BY_RATING: [
    { value: 5, count: 3 },
    { value: 4, count: 0 },
  ],
}
const opening = { remembered: {}, counts, selectedCount: 0, profiles: [warm, cool, grey], defaultProfile: warm }

describe('the form begins', () => {
  test('without filters in a shoot that was never shipped, and with the usual style once photographs are edited', () => {
    const values = initialShipValues({ ...opening, selectedCount: 3 })
    expect(values.imageSelection).toMatchObject({ imageSelectionMode: 'filters', filters: {} })
    expect(values.edit).toMatchObject({ toggledOn: false, selectedProfiles: [] })
    const editing = initialShipValues({ ...opening, remembered: { edit: { toggledOn: true } } })
    expect(editing.edit.selectedProfiles).toEqual([warm])
  })

  test('as it was left: without what the shoot no longer has, and with the styles as they are now', () => {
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

  test('with what was asked for elsewhere, before the styles that the photographs are shown in', () => {
    const shown = initialShipValues({ ...opening, preEditSeed: [cool, warm] })
    expect(shown.edit).toMatchObject({ toggledOn: true, selectedProfiles: [cool, warm] })
    const asked = initialShipValues({ ...opening, override: grey, remembered: { program: { shipTo: 'captureOne' } } })
    expect(asked.edit).toMatchObject({ toggledOn: true, selectedProfiles: [grey] })
    expect(asked.program.shipTo).toBe('lightroomClassic')
    expect(asked.imageSelection.imageSelectionMode).toBe('all')
  })
})

test('only what is on screen can be missing', () => {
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
