import { expect, test } from 'vitest'
import type { Profile } from '../../styles/profiles.ts'
import { initialShipValues } from './form.ts'
import type { ShipFormValues } from './formValues.ts'
import { collectShipIssues, type ShipCircumstances } from './issues.ts'

const fine: ShipCircumstances = {
  isEditToggledOn: false,
  imageCount: 10,
  rawCount: 10,
  toShipCount: 10,
  previouslyShippedImageCount: 0,
  isOtherShipUnderWay: false,
  hasCaptureOneFailed: false,
  isAssessed: true,
  isScanned: true,
  isViewFilteredByResult: false,
}
const own = { hasModel: true, status: 'training', author: 'user' } as Profile

test.each<[string, (values: ShipFormValues) => void, Partial<ShipCircumstances>, string[]]>([
  ['nothing to report', () => {}, {}, []],
  [
    'errors come first',
    ({ edit }) => Object.assign(edit, { toggledOn: true, selectedProfiles: [own] }),
    { isEditToggledOn: true, rawCount: 0, previouslyShippedImageCount: 4, isScanned: false },
    ['edit-all-non-raw', 'already-imported', 'profile-training', 'scanning-in-progress'],
  ],
  [
    'other programs read neither tags nor edits, and one failed last time',
    ({ program, imageSelection }) => {
      program.shipTo = 'captureOne'
      imageSelection.filters = { SHOW_BY_TAG: { type: 'SHOW_BY_TAG', param: ['rejected'] } }
    },
    { hasCaptureOneFailed: true },
    ['tagged-rejected', 'capture-one-failure', 'edit-is-lightroom-only'],
  ],
  [
    'photographs without a verdict would be missing',
    ({ imageSelection }) => {
      imageSelection.filters = { SHOW_BY_FIRST_PASS_PLUS: { type: 'SHOW_BY_FIRST_PASS_PLUS', param: ['bestInScene'] } }
    },
    { isAssessed: false },
    ['first-pass-in-progress'],
  ],
  ['only some photographs can be edited', () => {}, { isEditToggledOn: true, rawCount: 3 }, ['edit-partial-non-raw']],
])('%s', (_, choose, now, statuses) => {
  const values = initialShipValues({ remembered: {}, counts: {}, selectedCount: 0, profiles: [] })
  choose(values)
  expect(collectShipIssues(values, { ...fine, ...now }).map(({ status }) => status)).toEqual(statuses)
})
