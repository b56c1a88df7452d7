import { expect, test } from 'vitest'
import { zudav2OvivDefaults } from '../../../assessments/model/settings.ts'
import { isFirstPassPlusConfig, isZudav2OvivBucketing } from './configs.ts'

test.each([
  ['one threshold', { minStdThreshold: 1 }, true, false],
  ['a field without a value', { minStdThreshold: null }, false, false],
  ['an incomplete group', { multiImageStdThresholds: { stdFactorRed: 1 } }, false, false],
  ['all values of a bucketing', zudav2OvivDefaults, true, true],
  ['a list', [], false, false],
])('%s', (_, pasted, isConfig, isBucketing) => {
  expect([isFirstPassPlusConfig(pasted), isZudav2OvivBucketing(pasted)]).toEqual([isConfig, isBucketing])
})
