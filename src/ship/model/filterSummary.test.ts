import { createIntl } from 'react-intl'
import { expect, test } from 'vitest'
import type { FilterValue } from '../../images/model/filter.ts'
import messages from '../../ui/locales/en-US.json' with { type: 'json' }
import { formatLocaleList } from '../../ui/locales/lists.ts'
import { translator } from '../../ui/locales/useTranslation.ts'
import { describeShipFilters } from './filterSummary.ts'

const t = translator(createIntl({ locale: 'en-US', messages }))
const list = (words: readonly string[], type: 'conjunction' | 'disjunction') => formatLocaleList('en-US', words, type)
const all = [null, 1, 2, 3, 4, 5]

test.each<['any' | 'all', Record<string, FilterValue[]>, string]>([
  ['any', {}, ''],
  ['any', { SHOW_BY_RATING: all }, ''],
  ['any', { SHOW_BY_RATING: [5, 4, null] }, '4, 5, or no star rating'],
  [
    'any',
    { SHOW_BY_RATING: [5], SHOW_BY_COLOR: ['Red', null], SHOW_BY_FIRST_PASS_PLUS: ['bestInScene'] },
    'best in scene assessment, 5 star rating or red or no color label',
  ],
  ['all', { SHOW_BY_RATING: [5], SHOW_BY_TAG: ['tagged', 'rejected'] }, '5 star rating and rejected and tagged images'],
  ['all', { SHOW_BY_FIRST_PASS_RESULT: ['potential'] }, ''], // belongs to the other ranking
])('%s of %o', (method, params, sentence) => {
  const filters = Object.fromEntries(Object.entries(params).map(([type, param]) => [type, { type, param }]))
  expect(describeShipFilters(filters, method, true, { t, list })).toBe(sentence)
})
