import { expect, test } from 'vitest'
import { zudav2OvivDefaults } from '../../../assessments/model/settings.ts'
import { isFirstPassPlusConfig, isZudav2OvivBucketing } from './configs.ts'

test.each([
  ['one field of the thresholds', { minStdThreshold: 1 }, true, false],
  ['a field that says nothing', { minStdThreshold: null }, false, false],
  ['half of a group', { multiImageStdThresholds: { stdFactorRed: 1 } }, false, false],
  ['all knobs', zudav2OvivDefaults, true, true],
  ['a list', [], false, false],
])('%s', (_, pasted, isConfig, isBucketing) => {
  expect([isFirstPassPlusConfig(pasted), isZudav2OvivBucketing(pasted)]).toEqual([isConfig, isBucketing])
})
